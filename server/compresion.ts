import { promisify } from 'node:util'
import { brotliCompress, gzip, constants as zlib } from 'node:zlib'

export type Codificacion = 'br' | 'gzip'

/** For whom something is compressed: a file once for everybody, an answer for the one who waits for it. */
type Lectores = 'todos' | 'uno'

// One step below brotli's highest: the result is a twentieth larger, and made in a third of the time.
const calidades: Readonly<Record<Lectores, Readonly<Record<Codificacion, number>>>> = {
  todos: { br: 10, gzip: 6 },
  uno: { br: 1, gzip: 1 },
}

export async function comprimir(
  original: Uint8Array | string,
  codificacion: Codificacion,
  lectores: Lectores,
): Promise<Uint8Array<ArrayBuffer>> {
  const calidad = calidades[lectores][codificacion]
  if (codificacion === 'gzip') return new Uint8Array(await promisify(gzip)(original, { level: calidad }))
  const params = { [zlib.BROTLI_PARAM_QUALITY]: calidad, [zlib.BROTLI_PARAM_SIZE_HINT]: original.length }
  return new Uint8Array(await promisify(brotliCompress)(original, { params }))
}

export function codificacionPara(peticion: Request): Codificacion | undefined {
  const aceptadas = peticion.headers.get('accept-encoding') ?? ''
  return (['br', 'gzip'] as const).find((una) =>
    new RegExp(`\\b${una}\\b(?!\\s*;\\s*q=0(\\.0*)?\\s*(,|$))`).test(aceptadas),
  )
}
