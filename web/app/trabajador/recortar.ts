/** A part of a stored file. Some browsers play a sound only when they get the part that they asked for. */
export async function recortar(entera: Response, rango: string): Promise<Response> {
  const contenido = await entera.blob()
  const [, desde, hasta] = /^bytes=(\d+)-(\d*)$/.exec(rango) ?? []
  const inicio = Number(desde)
  const fin = Math.min(hasta ? Number(hasta) : Infinity, contenido.size - 1)
  if (!(inicio <= fin)) {
    return new Response(null, { status: 416, headers: { 'content-range': `bytes */${contenido.size}` } })
  }
  return new Response(contenido.slice(inicio, fin + 1), {
    status: 206,
    headers: {
      'content-type': contenido.type,
      'content-range': `bytes ${inicio}-${fin}/${contenido.size}`,
      'accept-ranges': 'bytes',
    },
  })
}
