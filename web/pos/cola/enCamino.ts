import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { OperacionNueva } from '@/pos/cola/dependencias.ts'

// What a screen is sending when its page is reloaded or closed would be lost: the backend may never have got it, and
// the queue does not hold it. The page leaves it behind as it goes, and the next one gives it to the queue.

interface EnCamino {
  /** Of the queue that it belongs to. */
  readonly llave: string
  readonly op: OperacionNueva
  readonly op_id: string
}

const CLAVE = claveAlmacenamiento('en-camino')
const enCamino = new Set<EnCamino>()

globalThis.window?.addEventListener('pagehide', () => {
  if (enCamino.size > 0) guardar([...leer(), ...enCamino])
})

/**
 * Guards an attempt until the backend or the queue has what it is about. `op` is how the queue would keep it, under the
 * same keys: if it arrived after all, it counts once.
 */
export async function sinPerder<Respuesta>(
  gestor: { readonly cola: { readonly llave: string } } | null,
  op: OperacionNueva,
  enviar: () => Promise<Respuesta>,
): Promise<Respuesta> {
  if (!gestor) return enviar()
  const suyo = { llave: gestor.cola.llave, op, op_id: nuevoUuid() }
  enCamino.add(suyo)
  try {
    return await enviar()
  } finally {
    enCamino.delete(suyo)
  }
}

/** Takes up what earlier pages have left behind for this queue. What `encolar` refuses stays. */
export async function retomarEnCamino(
  llave: string,
  encolar: (op: OperacionNueva, origen: { readonly op_id: string }) => Promise<unknown>,
): Promise<void> {
  for (const { op, op_id } of leer().filter((dejada) => dejada.llave === llave)) {
    await encolar(op, { op_id })
    guardar(leer().filter((dejada) => dejada.op_id !== op_id))
  }
}

function leer(): EnCamino[] {
  return (recordadoJson(CLAVE) as EnCamino[] | null) ?? []
}

function guardar(dejadas: readonly EnCamino[]): void {
  recordar(CLAVE, dejadas.length > 0 ? JSON.stringify(dejadas) : null)
}
