import { open } from 'node:fs/promises'
import { Readable } from 'node:stream'

/** Bytes to send: held in memory, or a file that is read while it is sent. */
export type Contenido = Uint8Array<ArrayBuffer> | { readonly ruta: string; readonly tamano: number }

/** Answers a GET or HEAD with the bytes, or with the part of them that was asked for. */
export async function entregar(
  peticion: Request,
  contenido: Contenido,
  etiqueta: string,
  cabeceras: Readonly<Record<string, string>>,
): Promise<Response> {
  const comunes = { ...cabeceras, etag: etiqueta }
  if (tieneYa(peticion, etiqueta)) return new Response(null, { status: 304, headers: comunes })

  const tamano = contenido instanceof Uint8Array ? contenido.length : contenido.tamano
  const tramo = tramoPedido(peticion, etiqueta, tamano)
  if (tramo === 'imposible') {
    return new Response(null, { status: 416, headers: { ...comunes, 'content-range': `bytes */${tamano}` } })
  }
  const { desde, hasta } = tramo ?? { desde: 0, hasta: tamano - 1 }
  const cuerpo = peticion.method === 'HEAD' ? null : await leerTramo(contenido, desde, hasta)
  return new Response(cuerpo, {
    status: tramo ? 206 : 200,
    headers: {
      ...comunes,
      'accept-ranges': 'bytes',
      'content-length': String(hasta - desde + 1),
      ...(tramo ? { 'content-range': `bytes ${desde}-${hasta}/${tamano}` } : {}),
    },
  })
}

async function leerTramo(
  contenido: Contenido,
  desde: number,
  hasta: number,
): Promise<Uint8Array<ArrayBuffer> | ReadableStream<Uint8Array> | null> {
  if (contenido instanceof Uint8Array) return contenido.subarray(desde, hasta + 1)
  if (hasta < desde) return null
  // The file is opened before the answer begins, so that the caller can still be told that it is missing.
  const archivo = await open(contenido.ruta)
  return Readable.toWeb(archivo.createReadStream({ start: desde, end: hasta })) as ReadableStream<Uint8Array>
}

function tieneYa(peticion: Request, etiqueta: string): boolean {
  const conocidas = peticion.headers.get('if-none-match')
  return conocidas?.split(',').some((una) => una.trim().replace(/^W\//, '') === etiqueta) ?? false
}

interface Tramo {
  readonly desde: number
  readonly hasta: number
}

/** One range is honoured; several at once may be answered with the whole. */
function tramoPedido(peticion: Request, etiqueta: string, tamano: number): Tramo | 'imposible' | null {
  const pedido = /^bytes=(\d*)-(\d*)$/.exec(peticion.headers.get('range') ?? '')
  const condicion = peticion.headers.get('if-range')
  if (!pedido || (condicion !== null && condicion !== etiqueta)) return null
  const [, primero, ultimo] = pedido
  if (!primero && !ultimo) return null
  const desde = primero ? Number(primero) : Math.max(0, tamano - Number(ultimo))
  const hasta = primero && ultimo ? Math.min(Number(ultimo), tamano - 1) : tamano - 1
  return desde > hasta ? 'imposible' : { desde, hasta }
}
