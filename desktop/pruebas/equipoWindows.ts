import { fileURLToPath } from 'node:url'
import { type Equipo, esteEquipo } from '../sistema/Equipo.ts'
import { ejecutar } from '../sistema/ejecutar.ts'

const POWERSHELL = fileURLToPath(new URL('powershell.ts', import.meta.url))

/** A computer with Windows whose printers leave their jobs in the folder. */
export function equipoWindows(
  salida: string,
  administrador: () => 'acepta' | 'rechaza' = () => 'acepta',
): Equipo {
  return {
    ...esteEquipo,
    plataforma: 'win32',
    // `administrador` is called at each run, so a test can change the answer between two.
    ejecutar: (programa, argumentos, limite) => {
      if (programa !== 'powershell.exe') throw new Error(`Nobody should run ${programa}`)
      return ejecutar(process.execPath, [POWERSHELL, salida, administrador(), ...argumentos], limite)
    },
  }
}
