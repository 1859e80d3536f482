import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { ColaOperaciones } from '@/pos/cola/ColaOperaciones.ts'
import type { OperacionNueva } from '@/pos/cola/dependencias.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'

// What a screen sends by itself would be lost with its page: the backend may never have got it, and the queue would not
// hold it. A phone that needs memory and a power cut end a page without a word, so the operation is stored before the
// first attempt.

/** Longer than any attempt lasts, for browsers that cannot tell whether a page is still there. */
const ATENDIDA_MS = 30_000

/**
 * Keeps an operation in the store while a screen sends it by itself. `op` is how the queue would keep it, under the
 * same keys: if it arrived after all, it counts once. `enviar` gets the id under which the queue knows it.
 */
export async function sinPerder<Respuesta>(
  gestor: { readonly cola: Pick<ColaOperaciones, 'encolar' | 'soltar'> } | null,
  op: OperacionNueva,
  enviar: (op_id: string) => Promise<Respuesta>,
): Promise<Respuesta> {
  const op_id = nuevoUuid()
  if (!gestor) return enviar(op_id)
  const { cola } = gestor
  return conCandado(op_id, async () => {
    // A device without room left sells on line all the same.
    await cola.encolar(op, { op_id, estado: 'directo' }).catch(() => {})
    try {
      return await enviar(op_id)
    } finally {
      await cola.soltar(op_id).catch(() => {})
    }
  })
}

/** Whether the page that was sending the operation has ended. */
export async function quedoSola({ op_id, client_ts }: OperacionCola, ahora: number): Promise<boolean> {
  if (!navigator.locks) return Math.abs(ahora - Date.parse(client_ts)) > ATENDIDA_MS
  return navigator.locks.request(nombreDe(op_id), { ifAvailable: true }, async (libre) => libre !== null)
}

/** Holds a lock during the task, which the browser takes away with the page. Over plain http there are none. */
async function conCandado<Respuesta>(op_id: string, tarea: () => Promise<Respuesta>): Promise<Respuesta> {
  return navigator.locks ? navigator.locks.request(nombreDe(op_id), {}, tarea) : tarea()
}

const nombreDe = (op_id: string) => `tavrix-directo-${op_id}`
