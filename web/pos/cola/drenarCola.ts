import type { ColaOperaciones } from '@/pos/cola/ColaOperaciones.ts'
import { porRegistrar } from '@/pos/cola/consultasCola.ts'
import type { EmisorCola, ResultadoEnvio } from '@/pos/cola/emisor.ts'
import { esperaReintento } from '@/pos/cola/esperas.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { siguienteOperacion } from '@/pos/cola/siguienteOperacion.ts'

export interface ResumenDrenado {
  enviadas: number
  rechazadas: number
  sinRed: boolean
  /** Milliseconds since 1970. */
  proximoIntento: number | null
}

/** Sends what is due, one operation at a time, until nothing is left or the network fails. */
export async function drenarCola(
  cola: ColaOperaciones,
  emisor: EmisorCola,
  reloj: () => number = cola.reloj,
  limite = 500,
): Promise<ResumenDrenado> {
  const resumen: ResumenDrenado = { enviadas: 0, rechazadas: 0, sinRed: false, proximoIntento: null }
  // Another tab may have sent a part of it since this one last looked.
  await cola.releer()
  await registrarRechazosPendientes(cola, emisor)

  for (let vez = 0; vez < limite && !resumen.sinRed; vez++) {
    const { op, espera } = siguienteOperacion(cola.ops, reloj())
    if (!op) {
      resumen.proximoIntento = espera
      break
    }
    const tomada = await cola.actualizar(op.op_id, { estado: 'enviando' })
    // Another tab has just discarded or sent the operation.
    if (!tomada) continue
    const resultado = await enviar(emisor, tomada)
    await anotar(cola, emisor, tomada, resultado, reloj(), resumen)
  }
  await cola.limpiar()
  return resumen
}

async function anotar(
  cola: ColaOperaciones,
  emisor: EmisorCola,
  op: OperacionCola,
  resultado: ResultadoEnvio,
  ahora: number,
  resumen: ResumenDrenado,
): Promise<void> {
  const intentos = op.intentos + 1
  if (resultado.tipo === 'red') emisor.alFallarRed?.()
  else emisor.alTenerExito?.()

  switch (resultado.tipo) {
    case 'ok':
      resumen.enviadas++
      await cola.aceptar(op.op_id, { intentos, hecho_en: ahora }, resultado.ids)
      return
    case 'esperar':
      await cola.actualizar(op.op_id, {
        estado: 'pendiente',
        intentos,
        error: resultado.error,
        siguiente_intento: ahora + resultado.esperaMs,
        espera_larga: true,
      })
      return
    case 'red': {
      const siguiente_intento = ahora + esperaReintento(intentos)
      resumen.sinRed = true
      resumen.proximoIntento = siguiente_intento
      await cola.actualizar(op.op_id, {
        estado: 'pendiente',
        intentos,
        error: resultado.error,
        siguiente_intento,
        espera_larga: false,
      })
      return
    }
    case 'rechazo': {
      resumen.rechazadas++
      const { error, pista } = resultado
      // Marked until the refusal is on the managers' record, since the page may be closed in between.
      const rechazada = await cola.actualizar(op.op_id, {
        estado: 'rechazado',
        intentos,
        error,
        pista,
        conflicto_pendiente: true,
      })
      if (rechazada) await registrarRechazo(cola, emisor, rechazada).catch(() => {})
    }
  }
}

/** Puts refusals on record for which that failed when they came. If it fails again, they wait for the next time. */
async function registrarRechazosPendientes(cola: ColaOperaciones, emisor: EmisorCola): Promise<void> {
  for (const op of cola.ops.filter(porRegistrar)) {
    try {
      await registrarRechazo(cola, emisor, op)
    } catch {
      return
    }
  }
}

async function registrarRechazo(cola: ColaOperaciones, emisor: EmisorCola, op: OperacionCola): Promise<void> {
  const conflicto_id = await emisor.registrarConflicto(op, op.error ?? 'Rechazado')
  await cola.actualizar(op.op_id, { conflicto_id, conflicto_pendiente: false })
}

async function enviar(emisor: EmisorCola, op: OperacionCola): Promise<ResultadoEnvio> {
  try {
    return await emisor.enviar(op)
  } catch (causa) {
    return { tipo: 'red', error: causa instanceof Error ? causa.message : String(causa) }
  }
}
