import { useEffect } from 'react'
import { leerDeOtros } from '@/pos/cola/deOtros.ts'
import type { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { describirOperacion } from '@/pos/offline/describirOperacion.ts'
import { faltaEnPapel } from '@/printing/estacion/rondasDeEsteEquipo.ts'
import { avisar } from '@/ui/avisos.tsx'

const DURACION_MS = 30_000

const CONSEJOS = {
  // The kitchen has not heard of them, and the guests wait.
  porAvisar: { que: 'rondas', consejo: 'Avisa a cocina y no las pidas otra vez' },
  enPapel: { que: 'rondas', consejo: 'No las pidas otra vez' },
  cobradas: { que: 'ventas', consejo: 'No las cobres otra vez' },
} as const

/** Tells whoever takes a device over what the person before has done on it without network, and would be done again. */
export function useAvisoDeOtros(gestor: GestorSincronizacion | null): void {
  useEffect(() => {
    // A store that cannot be read has nothing to tell of others.
    if (gestor) avisarDeOtros(gestor).catch(() => {})
  }, [gestor])
}

async function avisarDeOtros(gestor: GestorSincronizacion): Promise<void> {
  const ops = await leerDeOtros(gestor)
  const cobrados = new Set(ops.flatMap((op) => (op.tipo === 'cobrar' ? op.payload.order_ids : [])))
  for (const como of ['porAvisar', 'enPapel', 'cobradas'] as const) {
    const suyas = ops.filter((op) => comoEsta(op, cobrados) === como)
    if (suyas.length === 0) continue
    const { que, consejo } = CONSEJOS[como]
    const cuales = suyas.map((op) => describirOperacion(op).titulo).join(', ')
    avisar.alerta(`En este equipo hay ${que} de otra persona sin subir`, {
      descripcion: `${cuales}. ${consejo}: se suben cuando esa persona entre aquí con su cuenta. Si ya no trabaja aquí, díselo a un encargado.`,
      duracionMs: DURACION_MS,
    })
  }
}

/** Called charged, what a waiter has only sent to a table would leave the house unpaid. */
function comoEsta(op: OperacionCola, cobrados: ReadonlySet<string>): keyof typeof CONSEJOS {
  if (op.tipo !== 'crear_pedido' && op.tipo !== 'agregar_ronda') return 'cobradas'
  if (cobrados.has(op.payload.order_id)) return 'cobradas'
  return op.payload.imprime_sucursal || faltaEnPapel(op.payload) !== 'no' ? 'porAvisar' : 'enPapel'
}
