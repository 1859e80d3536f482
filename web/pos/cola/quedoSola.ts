import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'

/** Longer than any attempt lasts, for browsers that cannot tell whether a page is still there. */
const ATENDIDA_MS = 30_000

/** Whether the page that was sending the operation has ended. */
export async function quedoSola({ op_id, client_ts }: OperacionCola, ahora: number): Promise<boolean> {
  if (!navigator.locks) return Math.abs(ahora - Date.parse(client_ts)) > ATENDIDA_MS
  return navigator.locks.request(nombreDe(op_id), { ifAvailable: true }, async (libre) => libre !== null)
}

/** Holds a lock during the task, which the browser takes away with the page. Over plain http there are none. */
export async function atendiendo<Respuesta>(
  op_id: string,
  tarea: () => Promise<Respuesta>,
): Promise<Respuesta> {
  return navigator.locks ? navigator.locks.request(nombreDe(op_id), {}, tarea) : tarea()
}

const nombreDe = (op_id: string) => `tavrix-directo-${op_id}`
