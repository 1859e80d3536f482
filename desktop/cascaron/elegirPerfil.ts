import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { apartarPerfil, type SoltarPerfil } from './apartarPerfil.ts'

const PACIENCIA_MS = 3_000
const PAUSA_MS = 100

/** Lies in a browser folder whose sales have all been sent. */
export const SIN_PENDIENTES = 'sin-pendientes'

interface Perfil {
  readonly carpeta: string
  readonly soltar: SoltarPerfil
}

/**
 * The folder in which the browser keeps what pages store, the sales that still wait for the network among it. Only one
 * process may have it open, so a second register on this computer gets a folder of its own, and the first one's again
 * once that one has ended.
 */
export async function elegirPerfil(dirDatos: string): Promise<Perfil> {
  for (let numero = 1; ; numero++) {
    const carpeta = join(dirDatos, `perfil-${numero}`)
    // Somebody who closes the register and opens it again at once must find the sign-in and the sales of before.
    for (const hasta = Date.now() + PACIENCIA_MS; Date.now() < hasta; await setTimeout(PAUSA_MS)) {
      const soltar = await apartarPerfil(carpeta, { pedirlo: true })
      if (!soltar) continue
      await rm(join(carpeta, SIN_PENDIENTES), { force: true })
      return { carpeta, soltar }
    }
  }
}
