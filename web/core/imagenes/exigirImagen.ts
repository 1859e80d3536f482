/** How the pictures that browsers open begin: PNG, JPEG, GIF, ICO. */
const PRINCIPIOS = ['\x89PNG', '\xff\xd8\xff', 'GIF8', '\0\0\x01\0']
const BYTES = 4096

/**
 * Refuses by its name what only calls itself a picture, as a document named "foto.jpg" does: stored, it would leave its place
 * empty.
 */
export async function exigirImagen(archivo: File): Promise<void> {
  const bytes = new Uint8Array(await archivo.slice(0, BYTES).arrayBuffer())
  const texto = String.fromCharCode(...bytes)
  const esWebp = texto.startsWith('RIFF') && texto.startsWith('WEBP', 8)
  if (esWebp || /<svg[\s>]/i.test(texto) || PRINCIPIOS.some((uno) => texto.startsWith(uno))) return
  throw new Error(`“${archivo.name}” no es una foto que se pueda abrir. Usa JPG, PNG o WEBP.`)
}
