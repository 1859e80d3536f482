import { open } from 'node:fs/promises'

/** How pictures begin: JPEG, PNG, GIF, WebP, BMP, icons, AVIF and HEIC, what scanners make (TIFF), and drawings in text. */
const principios =
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what files begin with
  /^(\xff\xd8\xff|\x89PNG|GIF8|RIFF.{4}WEBP|BM.{4}\0\0\0\0|\0\0\x01\0|II\*\0|MM\0\*|.{4}ftyp(avif|avis|hei|hev|mif1|msf1)|(\xef\xbb\xbf)?\s*<(\?xml|!--|!DOCTYPE svg|svg))/is

/** Whether a file is a picture by its first bytes, whatever its name and its sender say. */
export async function esImagen(ruta: string): Promise<boolean> {
  await using archivo = await open(ruta)
  const { buffer, bytesRead } = await archivo.read(Buffer.alloc(64), 0, 64, 0)
  return principios.test(buffer.toString('latin1', 0, bytesRead))
}
