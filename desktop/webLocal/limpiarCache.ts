import { type Dirent, readdirSync, rmdirSync, rmSync, statSync } from 'node:fs'
import { join } from 'node:path'

const UN_DIA_MS = 86_400_000
const DIAS_SIN_USO = 45
const DIAS_MAXIMO = 90

/** Deletes what nobody has used for long, and what was downloaded so long ago that no served page asks for it. */
export function limpiarCache(dirCache: string, ahora: number): void {
  const sinUso = ahora - DIAS_SIN_USO * UN_DIA_MS
  const viejo = ahora - DIAS_MAXIMO * UN_DIA_MS
  const sobra = (ruta: string) => {
    const { atimeMs, mtimeMs } = statSync(ruta)
    return mtimeMs < viejo || Math.max(atimeMs, mtimeMs) < sinUso
  }

  for (const entrada of entradasDe(dirCache)) {
    const ruta = join(dirCache, entrada.name)
    // A file outside the folders goes: nobody knows of which restaurant it is.
    if (entrada.isDirectory()) limpiarCarpeta(ruta)
    else intentar(() => rmSync(ruta))
  }

  function limpiarCarpeta(carpeta: string): void {
    for (const entrada of entradasDe(carpeta)) {
      const ruta = join(carpeta, entrada.name)
      if (entrada.isDirectory()) limpiarCarpeta(ruta)
      else intentar(() => sobra(ruta) && rmSync(ruta))
    }
    // The system refuses to remove a folder that still holds something.
    intentar(() => rmdirSync(carpeta))
  }
}

function entradasDe(carpeta: string): Dirent[] {
  try {
    return readdirSync(carpeta, { withFileTypes: true })
  } catch {
    return []
  }
}

/** The cache is a help, not a need: what cannot be deleted now stays until the next start. */
function intentar(borrar: () => void): void {
  try {
    borrar()
  } catch {}
}
