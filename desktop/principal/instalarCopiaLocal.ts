/*
 * Routes the shell's page requests through a handler that is given the network, the bundled copy
 * and a cache folder, and that reports navigations through alNavegar.
 */
import { join } from 'node:path'
import type { Cascaron } from '../cascaron/Cascaron.ts'
import { esArchivo } from '../webLocal/archivoEn.ts'
import { crearManejador } from '../webLocal/crearManejador.ts'

interface Copia {
  readonly currentOrigin: () => string | null
  readonly alNavegar: (deCopia: boolean) => void
}

export function instalarCopiaLocal(cascaron: Cascaron, { currentOrigin, alNavegar }: Copia): void {
  // A missing copy is no reason to stop: the handler is installed all the same.
  if (!esArchivo(join(cascaron.dirCopia, 'index.html'))) {
    console.warn('[caja] No hay copia local del POS: la Caja solo funciona con internet.')
  }
  cascaron.atenderPeticiones(
    crearManejador({
      obtenerOrigen: currentOrigin,
      dirCopia: cascaron.dirCopia,
      dirCache: join(cascaron.dirDatos, 'web-cache'),
      fetchRed: cascaron.pedir,
      alNavegar,
    }),
  )
}
