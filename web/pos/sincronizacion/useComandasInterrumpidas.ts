import { useEffect } from 'react'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { porEnviar } from '@/pos/cola/consultasCola.ts'
import type { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import { comandaPorImprimir, imprimirDespues } from '@/pos/offline/comandaSinInternet.ts'
import { comoSalioLaComanda } from '@/pos/ticket/avisarEnvio.ts'
import { etiquetaComanda } from '@/printing/etiquetaComanda.ts'
import { avisar } from '@/ui/avisos.tsx'

/** The kitchen has long been asked about an older one. */
const VIGENCIA_MS = 15 * 60_000

/**
 * Prints once more, marked, what was at the printer when this till lost its power. With a line the branch's print station does:
 * it gets the round from the queue.
 */
export function useComandasInterrumpidas(gestor: GestorSincronizacion | null): void {
  const { enLinea } = useConexion()
  useEffect(() => {
    if (gestor && !enLinea) imprimirInterrumpidas(gestor).catch(() => {})
  }, [gestor, enLinea])
}

/** Tried once: whoever has been told that one is missing prints it from the queue. */
const intentadas = new Set<string>()

async function imprimirInterrumpidas({ cola }: GestorSincronizacion): Promise<void> {
  await cola.cargar()
  for (const { payload } of cola.ops.filter(porEnviar)) {
    if (!('batch_id' in payload) || ahoraServidor() - Date.parse(payload.creado_en) > VIGENCIA_MS) continue
    const pendiente = comandaPorImprimir(payload, cola.ops)
    if (!pendiente?.quizas || intentadas.has(payload.batch_id)) continue
    intentadas.add(payload.batch_id)
    const resultado = await imprimirDespues(payload, pendiente)
    if (!resultado.impreso) {
      avisar.error(comoSalioLaComanda(resultado), { lista: [etiquetaComanda(pendiente.comanda)] })
    }
  }
}
