/** The body of a request; null as soon as it is longer than allowed, whatever its sender has said of it. */
export async function leerBytes(peticion: Request, maximo: number): Promise<Buffer | null> {
  const trozos: Uint8Array[] = []
  let tamano = 0
  for await (const trozo of peticion.body ?? []) {
    tamano += trozo.length
    if (tamano > maximo) return null
    trozos.push(trozo)
  }
  return Buffer.concat(trozos)
}
