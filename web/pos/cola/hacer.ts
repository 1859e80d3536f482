import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { marcarSinConexion, probarConexion } from '@/core/conexion/conexion.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { PACIENCIA_MS, siLlega } from '@/core/conexion/limiteDeEspera.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { OperacionNueva } from '@/pos/cola/dependencias.ts'
import type { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import { type Hechos, llamar, type Momento } from '@/pos/cola/llamadas.ts'
import type { OperacionCola, PayloadsCola, TipoOperacion } from '@/pos/cola/OperacionCola.ts'
import { atendiendo } from '@/pos/cola/quedoSola.ts'

interface Camino<Tipo extends TipoOperacion> {
  /** Whether it has to go through the queue: there is no network, or the queue holds what must come first. */
  readonly porCola: boolean
  /** What the queue keeps, where that is not what is told at once. `op_id` is that of an attempt that nobody answered. */
  readonly paraLaCola?: (op_id: string | undefined) => Promise<PayloadsCola[Tipo]>
  readonly club?: Momento['club']
}

/** What the backend said, or null where nobody answered; and what the queue has still to send, if anything. */
export type Resultado<Tipo extends TipoOperacion> =
  | { readonly hecho: Hechos[Tipo]; readonly enCola: OperacionCola<Tipo> | null }
  | { readonly hecho: null; readonly enCola: OperacionCola<Tipo> }

/**
 * The road of whatever is done at the till: the device stores it, the backend is told at once, and where nobody answers the
 * queue tells it later, under the same ids and keys. A refusal is thrown, and nothing is kept of what was refused.
 *
 * It is stored before the first attempt, or it would be lost with its page: a phone that needs memory and a power cut end one
 * without a word, and the backend may never have got it.
 */
export async function hacer<Tipo extends TipoOperacion>(
  gestor: GestorSincronizacion | null,
  op: OperacionNueva<Tipo>,
  { porCola, paraLaCola = async () => op.payload, club }: Camino<Tipo>,
): Promise<Resultado<Tipo>> {
  if (!gestor) throw new Error('No se pudo abrir la cola local')
  const { cola } = gestor
  if (porCola) return { hecho: null, enCola: await gestor.encolar(op.tipo, await paraLaCola(undefined)) }
  const op_id = nuevoUuid()
  return atendiendo(op_id, async () => {
    // A device without room left sells on line all the same. Balance cannot wait: if the page ends, the account is either
    // charged or as it was.
    if (!club) await cola.encolar(op as OperacionNueva, { op_id, estado: 'directo' }).catch(() => {})
    try {
      const { data, error, status, falta } = await preguntar(() =>
        llamar(op, op_id, { rpc: rpcSeguro, enVivo: true, club }),
      )
      if (error && !esErrorTransitorio(error, status)) throw error
      if (data === null) {
        marcarSinConexion()
        if (club) throw new Error(SIN_SABER)
        return { hecho: null, enCola: await gestor.encolar(op.tipo, await paraLaCola(op_id), { op_id }) }
      }
      // Noted in the queue as done: the network may go before the accounts are read again. If the note fails, it is done all
      // the same. The PIN has served.
      const payload = { ...op.payload, pin_descuento: undefined }
      const nota = gestor.encolar(op.tipo, payload, { op_id, estado: falta ? 'pendiente' : 'hecho' })
      const anotada = await nota.catch(() => null)
      return { hecho: data, enCola: falta ? anotada : null }
    } finally {
      await cola.soltar(op_id).catch(() => {})
    }
  })
}

const SIN_SABER =
  'Se fue el internet y no se sabe si quedó cobrada. Revísala cuando vuelva, o cóbrala sin saldo del Club.'

/**
 * Asks once more where a connection broke and the backend is there. Perhaps only the answer got lost: left to the queue as
 * well, an order would be on the kitchen's paper twice, from here and from the print station.
 */
async function preguntar<Dicho extends { readonly status: number }>(
  llamada: () => Promise<Dicho>,
): Promise<Dicho> {
  const limite = Date.now() + PACIENCIA_MS
  const dicho = await llamada()
  const queda = limite - Date.now()
  const otraVez = dicho.status === 0 && queda > 0 && (await siLlega(probarConexion(), queda))
  return otraVez ? llamada() : dicho
}
