import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { porEnviar } from '@/pos/cola/consultasCola.ts'
import { estaBloqueada, porId } from '@/pos/cola/dependencias.ts'
import type { EstadoCola, OperacionCola } from '@/pos/cola/OperacionCola.ts'

interface Duena {
  readonly userId: string
  readonly branchId: string
}

/** What others did in this branch on this device and left before it was sent; only they can send it. */
export async function leerDeOtros({ userId, branchId }: Duena): Promise<readonly OperacionCola[]> {
  const claves = await almacenLocal().llaves('cola:')
  const ajenas = claves.filter((clave) => clave.endsWith(`:${branchId}`) && !clave.includes(`:${userId}:`))
  const colas = await Promise.all(ajenas.map(leer))
  return colas.flatMap((cola) => {
    const ops = cola?.ops ?? []
    const todas = porId(ops)
    // What hangs on a refusal waits for the one who has to settle it, maybe for days.
    return ops.filter((op) => (porEnviar(op) || op.estado === 'directo') && !estaBloqueada(op, todas))
  })
}

const leer = (clave: string) => almacenLocal().get<Partial<EstadoCola>>(clave)
