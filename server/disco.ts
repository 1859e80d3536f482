import { statfs } from 'node:fs/promises'

/**
 * What photos and videos leave free. Years of them may fill the disk, and with a full one the database ends: then nobody
 * sells any more.
 */
export const RESERVA_BYTES = 500_000_000

/** Whether the folder's disk has room for more than the orders need. */
export async function quedaLugar(carpeta: string, reserva = RESERVA_BYTES): Promise<boolean> {
  const { blocks, bavail, bsize } = await statfs(carpeta)
  // Some mounted folders do not tell how large they are.
  return blocks === 0 || bavail * bsize > reserva
}

const bytesSinMirar = 1_000_000

/** Hands an upload on as long as there is room. It is looked at again and again: hundreds may arrive at the same time. */
export async function* mientrasQuepa(
  cuerpo: AsyncIterable<Uint8Array>,
  carpeta: string,
  { reserva, lleno }: { readonly reserva?: number | undefined; readonly lleno: () => Error },
): AsyncGenerator<Uint8Array> {
  let sinMirar = bytesSinMirar
  for await (const trozo of cuerpo) {
    sinMirar += trozo.length
    if (sinMirar > bytesSinMirar) {
      if (!(await cabenArchivos(carpeta, reserva))) throw lleno()
      sinMirar = 0
    }
    yield trozo
  }
}

/** The same for photos and videos. Whoever keeps the server is told when there is none. */
export async function cabenArchivos(carpeta: string, reserva?: number): Promise<boolean> {
  if (await quedaLugar(carpeta, reserva)) return true
  console.error(`The disk with ${carpeta} is nearly full: photos and videos are refused until there is room.`)
  return false
}
