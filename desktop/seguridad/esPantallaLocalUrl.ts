import { posix, win32 } from 'node:path'
import { fileURLToPath } from 'node:url'

const ESTE_ES_WINDOWS = process.platform === 'win32'

/** Whether the URL is one of the app's own screens, whatever its query says. */
export function esPantallaLocalUrl(
  url: string,
  pantallas: readonly string[],
  esWindows = ESTE_ES_WINDOWS,
): boolean {
  const ruta = rutaDeArchivo(url, esWindows)
  if (ruta === null) return false
  const comparable = (otra: string) =>
    esWindows ? win32.normalize(otra).toLowerCase() : posix.normalize(otra)
  return pantallas.some((pantalla) => comparable(pantalla) === comparable(ruta))
}

/** The path behind a `file:` URL, or null. One with a host would be a file on another computer. */
export function rutaDeArchivo(url: string, esWindows = ESTE_ES_WINDOWS): string | null {
  const leida = URL.parse(url)
  if (leida?.protocol !== 'file:' || leida.host !== '') return null
  try {
    return (esWindows ? win32 : posix).normalize(fileURLToPath(leida, { windows: esWindows }))
  } catch {
    return null
  }
}
