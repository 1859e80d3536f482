import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { ColaOperaciones } from '@/pos/cola/ColaOperaciones.ts'
import { estaBloqueada, porId } from '@/pos/cola/dependencias.ts'
import type { EmisorCola } from '@/pos/cola/emisor.ts'
import type { EstadoCola, OperacionCola, TipoOperacion } from '@/pos/cola/OperacionCola.ts'

// Work that other people did in this branch on this device, and that was not sent before they left. Only they can send
// it, and somebody who has lost the role or the account never will.

interface Duena {
  readonly userId: string
  readonly branchId: string
}

/** Longer than any break: whoever was going to come back today has done so. */
const AUSENCIA_MS = 12 * 3_600_000

/**
 * The operations that wait only for their person to come back. Refused ones, and those that hang on them, are left out:
 * they wait until somebody settles the refusal, maybe for days. So do those whose person has not come back today.
 */
export async function leerDeOtros(duena: Duena, ahora = Date.now()): Promise<readonly OperacionCola[]> {
  const colas = await leerColasDeOtros(duena)
  return colas.flatMap((ops) => {
    const todas = porId(ops)
    const dejada = (op: OperacionCola) => op.conflicto_id && hace(op.client_ts, ahora) > AUSENCIA_MS
    return ops.filter((op) => op.estado !== 'rechazado' && !dejada(op) && !estaBloqueada(op, todas))
  })
}

/** Charges whose money is in a drawer although the backend shows their orders as open. */
export async function leerCobrosDeOtros(duena: Duena): Promise<readonly OperacionCola<'cobrar'>[]> {
  const ops = (await leerColasDeOtros(duena)).flat()
  return ops.filter((op) => op.tipo === 'cobrar')
}

/** The branches in which others have left work on this device that neither the backend nor a manager knows of. */
export async function dondeFaltaDeOtros(userId: string): Promise<readonly string[]> {
  const almacen = almacenLocal()
  const claves = (await almacen.llaves('cola:')).filter((clave) => !clave.startsWith(`cola:${userId}:`))
  const colas = await Promise.all(claves.map((clave) => almacen.get<Partial<EstadoCola>>(clave)))
  return claves.flatMap((clave, i) => {
    const falta = colas[i]?.ops?.some(({ estado, conflicto_id }) => estado !== 'hecho' && !conflicto_id)
    return falta ? (clave.split(':')[2] ?? []) : []
  })
}

/**
 * Tells the branch's managers of such work, in the name of whoever is signed in now. Should it arrive after all, the
 * backend closes its record by itself.
 */
export async function registrarDeOtros(duena: Duena, emisor: EmisorCola, ahora: number): Promise<void> {
  for (const clave of await clavesDeOtros(duena)) {
    const cola = new ColaOperaciones(almacenLocal(), clave)
    try {
      await cola.cargar()
      for (const op of cola.ops.filter((una) => nadieSabe(una, ahora))) {
        // What a try without network said tells a manager nothing.
        const rechazo = op.estado === 'rechazado' && op.error
        const motivo = rechazo || 'Sin subir: quien lo capturó no ha vuelto a entrar en este equipo'
        const conflicto_id = await emisor.registrarConflicto(op, motivo, clave.split(':')[1])
        if (conflicto_id) await cola.actualizar(op.op_id, { conflicto_id, conflicto_pendiente: false })
      }
    } finally {
      cola.cerrar()
    }
  }
}

/**
 * What every other till has to know of at once: money that was taken for an account, and food that is missing on it. They
 * would take the money again, or let the guests go without paying.
 */
const DE_UNA_CUENTA: readonly TipoOperacion[] = ['cobrar', 'crear_pedido', 'agregar_ronda']

function nadieSabe({ tipo, estado, conflicto_id, client_ts }: OperacionCola, ahora: number): boolean {
  if (estado === 'hecho' || conflicto_id) return false
  return estado === 'rechazado' || DE_UNA_CUENTA.includes(tipo) || hace(client_ts, ahora) > AUSENCIA_MS
}

const hace = (client_ts: string, ahora: number) => ahora - Date.parse(client_ts)

/** Everything that the backend has not taken, the refused included, one list for each person. */
export async function leerColasDeOtros(duena: Duena): Promise<(readonly OperacionCola[])[]> {
  const almacen = almacenLocal()
  const claves = await clavesDeOtros(duena)
  const colas = await Promise.all(claves.map((clave) => almacen.get<Partial<EstadoCola>>(clave)))
  return colas.map((cola) => cola?.ops?.filter(({ estado }) => estado !== 'hecho') ?? [])
}

async function clavesDeOtros({ userId, branchId }: Duena): Promise<string[]> {
  const claves = await almacenLocal().llaves('cola:')
  return claves.filter((clave) => clave.endsWith(`:${branchId}`) && !clave.includes(`:${userId}:`))
}
