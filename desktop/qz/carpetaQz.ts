/*
 * Looks through the program folders that Windows names in its environment for one that really
 * holds QZ Tray.
 */
import { existsSync } from 'node:fs'
import { join } from 'node:path'

/** Where QZ Tray is installed, or null. */
export function carpetaQz(entorno: NodeJS.ProcessEnv = process.env): string | null {
  // The order decides which installation wins if there are several.
  const programas = [entorno.ProgramW6432, entorno.ProgramFiles, entorno['ProgramFiles(x86)']]
  // Unset variables are dropped, since `join` throws on undefined.
  const carpetas = programas.flatMap((carpeta) => (carpeta ? [join(carpeta, 'QZ Tray')] : []))
  return carpetas.find((carpeta) => EJECUTABLES.some((nombre) => existsSync(join(carpeta, nombre)))) ?? null
}

const EJECUTABLES = ['qz-tray.exe', 'qz-tray.jar']
