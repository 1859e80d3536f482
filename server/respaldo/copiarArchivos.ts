import { constants } from 'node:fs'
import { copyFile, link, mkdir, opendir } from 'node:fs/promises'
import { join, sep } from 'node:path'

/** What a copy does without: the database, which is copied in its own way, and what is made anew or was for a moment. */
const prescindibles = new Set([
  'base',
  'cerradura',
  'cliente',
  'cliente.nuevo',
  'cliente.taller',
  'cliente.viejo',
  'caja',
  'correo',
  'sms',
  'push',
  'archivos/imagenes',
  'respaldo.json',
])

/**
 * Brings the files of a data folder to another place. None is ever written again, so on the same disk the copy is a second
 * name for the same bytes, and takes no room. Files that are there already stay.
 */
export async function copiarArchivos(origen: string, destino: string, rama = ''): Promise<void> {
  await mkdir(join(destino, rama), { recursive: true, mode: 0o700 })
  const carpeta = await opendir(join(origen, rama)).catch((causa: NodeJS.ErrnoException) => {
    // A restaurant has deleted a video meanwhile.
    if (rama && causa.code === 'ENOENT') return []
    throw causa
  })
  for await (const entrada of carpeta) {
    const nombre = rama ? `${rama}/${entrada.name}` : entrada.name
    // Copies may be kept within the data: one that took itself in would never end.
    if (prescindibles.has(nombre) || `${destino}${sep}`.startsWith(join(origen, nombre, sep))) continue
    if (entrada.isDirectory()) await copiarArchivos(origen, destino, nombre)
    else if (entrada.isFile()) await copiarArchivo(join(origen, nombre), join(destino, nombre))
  }
}

export async function copiarArchivo(origen: string, destino: string): Promise<void> {
  try {
    await link(origen, destino)
  } catch (causa) {
    const { code } = causa as NodeJS.ErrnoException
    // `ENOENT`: a restaurant has deleted it meanwhile.
    if (code === 'EEXIST' || code === 'ENOENT') return
    await copyFile(origen, destino, constants.COPYFILE_EXCL)
  }
}
