import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { type PistaDeRechazo, traePista } from '@/pos/cola/pistaDeRechazo.ts'
import { describirOperacion } from '@/pos/offline/describirOperacion.ts'
import type { Pregunta } from '@/ui/confirmar.tsx'

// How the till tells what it still has to send, and what was refused.

/** The notice that leads to the dialog where refusals are settled. */
export const AVISO_DE_RECHAZOS = 'rechazos'

export function etiquetaSincronizacion(pendientes: number, porResolver: number): string {
  return (
    [pendientes > 0 && cuantos(pendientes, 'pendiente'), porResolver > 0 && `${porResolver} por resolver`]
      .filter(Boolean)
      .join(' · ') || 'Sin internet'
  )
}

const fuePor = ({ error, pista }: OperacionCola, ...pistas: readonly PistaDeRechazo[]): boolean =>
  traePista({ message: error, hint: pista }, ...pistas)

/** Whether the refusal was about a PIN, so that the same one would be refused again. */
export function necesitaPin(op: OperacionCola): boolean {
  switch (op.tipo) {
    case 'cancelar_item':
    case 'crear_pedido':
    case 'agregar_ronda':
    case 'cobrar':
      return fuePor(op, 'pin_equivocado', 'sin_pin', 'pide_encargado')
    default:
      return false
  }
}

/** Whether the same charge would be refused again: the account has another total since, or was charged or cancelled. */
export function esEnVano(op: OperacionCola): boolean {
  return op.tipo === 'cobrar' && fuePor(op, 'cuenta_cobrada', 'cuenta_cambiada')
}

/**
 * Why the operation was refused, and what "Reintentar" makes of it. The backend's own text advises to open another
 * order: somebody who does so and then presses "Reintentar" would bring the guests everything twice.
 */
export function motivoDeRechazo(op: OperacionCola): string {
  const { tipo, error, pista } = op
  if (tipo === 'agregar_ronda' && pista === 'pedido_cerrado') {
    return 'El pedido ya se cerró. No lo pidas otra vez: "Reintentar" abre uno nuevo con esta ronda.'
  }
  if (esEnVano(op) && !fuePor(op, 'cuenta_cobrada')) {
    return `${error}. Abre la cuenta en la Caja: ahí dice cuánto falta o cuánto devolver. Si ya no está, se cobró en otra caja: regístralo como diferencia.`
  }
  return error || 'Rechazado por el servidor'
}

/** Why an operation has not been sent yet, as far as there is more to say than that there was no network. */
export function notaPendiente(op: OperacionCola, rechazadas: readonly OperacionCola[]): string | null {
  if (rechazadas.some(({ op_id }) => op.depende_de.includes(op_id))) {
    return 'Detenida: depende de algo por resolver'
  }
  return op.error && `Último intento: ${op.error}`
}

/** `cadena` is the operation and all that goes with it. */
export function preguntaDescartar(cadena: readonly OperacionCola[]): Pregunta {
  const dependientes = cadena.length - 1
  const ademas =
    dependientes > 0 ? `, junto con ${dependientes} operación(es) que dependen de ella (p. ej. su cobro)` : ''
  return {
    titulo: '¿Descartar en este equipo?',
    texto: `Se borra de la cola de esta Caja y NO se subirá al servidor${ademas}. El rechazo queda registrado para el encargado. Úsalo solo si ya se capturó de otra forma.`,
    lista: cadena.map((op) => {
      const { titulo, monto } = describirOperacion(op)
      return monto !== null ? `${titulo} · ${formatearImporte(monto)}` : titulo
    }),
    accion: 'Descartar',
    destructiva: true,
  }
}
