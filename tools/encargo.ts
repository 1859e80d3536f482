import type { Ajustes } from '../server/ajustes.ts'
import { ajustesDeAqui } from './ajustesDeAqui.ts'
import { explicar } from './explicar.ts'

/** Does a piece of work on the installation that `npm start` serves, with the words that stand behind the command. */
export async function encargo(
  trabajo: (ajustes: Ajustes, palabras: readonly string[]) => Promise<void>,
): Promise<void> {
  try {
    await trabajo(ajustesDeAqui(), process.argv.slice(2))
  } catch (causa) {
    console.error(explicar(causa))
    process.exitCode = 1
  }
}
