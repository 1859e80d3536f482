import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { guardarCopia, leerCopia } from '@/core/local/copias.ts'
import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'

interface CopiaEnDisco {
  readonly momento: number
  /** Null for one that was removed: a browser that died has it back in its `localStorage`. */
  readonly texto: string | null
}

/** Long after `localStorage` is on disk, too. */
const OLVIDO_MS = 86_400_000

/** Says up to which moment `localStorage` knows what became of a form's copies. Their own keys begin with the form's. */
const claveDeMomento = (lugar: string) => `momento-de-${lugar.replace(/#.*/, '')}`

/**
 * Keeps a text on this device, also when the browser dies: what `localStorage` holds is on no disk for a minute, while the
 * device's store writes at once, unless the page ends in that moment. A null removes it.
 */
export function recordarEnDisco(lugar: string, texto: string | null): void {
  const clave = claveDeMomento(lugar)
  const momento = Math.max(Date.now(), Number(recordado(clave)) + 1)
  recordar(lugar, texto)
  recordar(clave, String(momento))
  void guardarCopia(lugar, { momento, texto } satisfies CopiaEnDisco)
}

/** Puts `localStorage` in order after a browser has died, which has lost its last minute. To be awaited before copies are read. */
export async function recuperarCopias(clave: string): Promise<void> {
  const lugares = await almacenLocal()
    .llaves(clave)
    .catch(() => [])
  for (const lugar of lugares) {
    const copia = await leerCopia<CopiaEnDisco>(lugar)
    if (!copia) continue
    // An older one was followed by another, or removed, as its page ended.
    if (copia.momento > Number(recordado(claveDeMomento(lugar)))) recordar(lugar, copia.texto)
    if (copia.texto === null && copia.momento < Date.now() - OLVIDO_MS)
      await almacenLocal().del(lugar).catch(console.warn)
  }
}
