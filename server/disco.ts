import { statfs } from 'node:fs/promises'

/**
 * What photos and videos leave free. Years of them may fill the disk, and with a full one the database ends: then nobody
 * sells any more.
 */
const RESERVA_BYTES = 500_000_000

/** Whether the folder's disk has room for more than the orders need. */
export async function quedaLugar(carpeta: string, reserva = RESERVA_BYTES): Promise<boolean> {
  const { blocks, bavail, bsize } = await statfs(carpeta)
  // Some mounted folders do not tell how large they are.
  return blocks === 0 || bavail * bsize > reserva
}

/** The same for photos and videos. Whoever keeps the server is told when there is none. */
export async function cabenArchivos(carpeta: string, reserva?: number): Promise<boolean> {
  if (await quedaLugar(carpeta, reserva)) return true
  console.error(`The disk with ${carpeta} is nearly full: photos and videos are refused until there is room.`)
  return false
}
