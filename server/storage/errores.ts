import type { Context } from 'hono'
import { SinLugar } from '../cupos/cupos.ts'
import { ErrorDeBase } from '../database/errores.ts'
import { ErrorDeIdentidad } from '../identidad.ts'

type Estado = 400 | 401 | 403 | 404 | 409 | 413 | 415 | 503 | 507

/** A refused call, in the hosted service's words. */
export class ErrorDeArchivo extends Error {
  readonly estado: Estado
  readonly codigo: string
  constructor(estado: Estado, codigo: string, mensaje: string) {
    super(mensaje)
    this.estado = estado
    this.codigo = codigo
  }
}

export const objetoAusente = () => new ErrorDeArchivo(404, 'not_found', 'Object not found')
export const cuboAusente = () => new ErrorDeArchivo(404, 'Bucket not found', 'Bucket not found')
export const demasiadoGrande = () =>
  new ErrorDeArchivo(413, 'Payload too large', 'The object exceeded the maximum allowed size')
export const discoLleno = () =>
  new ErrorDeArchivo(507, 'InsufficientStorage', 'El servidor ya no tiene espacio para más archivos.')
export const peticionInvalida = (mensaje: string) => new ErrorDeArchivo(400, 'invalid_request', mensaje)

/** Answers what the caller can act on; anything else goes on to the server's own handler, which logs it. */
export function responderError(causa: Error, c: Context): Response {
  const rechazo = comoRechazo(causa)
  if (!rechazo) throw causa
  return c.json(
    { statusCode: String(rechazo.estado), error: rechazo.codigo, message: rechazo.message },
    rechazo.estado,
  )
}

function comoRechazo(causa: Error): ErrorDeArchivo | null {
  if (causa instanceof ErrorDeArchivo) return causa
  if (causa instanceof ErrorDeIdentidad) return new ErrorDeArchivo(401, 'Unauthorized', causa.message)
  if (causa instanceof SinLugar) return new ErrorDeArchivo(503, 'SlowDown', causa.message)
  // The row exists without its bytes: it was written by hand, or the disk has lost them.
  if ('code' in causa && causa.code === 'ENOENT') return objetoAusente()
  if (!(causa instanceof ErrorDeBase)) return null
  // A value that the database cannot read, such as a name with a zero byte.
  if (causa.code.startsWith('22')) return peticionInvalida(causa.message)
  switch (causa.code) {
    // The project's own word for a session that has ended.
    case 'PT401':
      return new ErrorDeArchivo(401, 'Unauthorized', causa.message)
    case '42501':
      return new ErrorDeArchivo(403, 'Unauthorized', causa.message)
    case '23505':
      return new ErrorDeArchivo(409, 'Duplicate', 'The resource already exists')
    case '23503':
      return new ErrorDeArchivo(409, 'InvalidRequest', 'The bucket must be empty before you can delete it')
    default:
      return null
  }
}
