/**
 * Joins the parts in their order into one new array; no parts give an empty one.
 */
export function unirBytes(partes: readonly Uint8Array[]): Uint8Array {
  const bytes = new Uint8Array(partes.reduce((suma, parte) => suma + parte.length, 0))
  let lugar = 0
  for (const parte of partes) {
    bytes.set(parte, lugar)
    lugar += parte.length
  }
  return bytes
}
