import type { Context } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import { SinLugar } from '../cupos/cupos.ts'
import { BaseAusente, ErrorDeBase } from '../database/errores.ts'

/** A refusal, with the code and the text that the official client library and its callers tell apart. */
export class ErrorDeAuth extends Error {
  readonly estado: ContentfulStatusCode
  readonly codigo: string
  readonly detalles: Readonly<Record<string, unknown>>

  constructor(
    estado: ContentfulStatusCode,
    codigo: string,
    mensaje: string,
    detalles: Readonly<Record<string, unknown>> = {},
  ) {
    super(mensaje)
    this.estado = estado
    this.codigo = codigo
    this.detalles = detalles
  }
}

export const demasiadasPeticiones = (): ErrorDeAuth =>
  new ErrorDeAuth(429, 'over_request_rate_limit', 'Request rate limit reached')

const cabeceraDeVersion = 'x-supabase-api-version'
const versionConCodigos = '2024-01-01'

export function responderError(causa: Error, c: Context): Response {
  if (causa instanceof BaseAusente) throw causa
  const error = causa instanceof ErrorDeAuth ? causa : inesperado(causa)
  if ((c.req.header(cabeceraDeVersion) ?? '') < versionConCodigos) {
    return c.json(
      { code: error.estado, error_code: error.codigo, msg: error.message, ...error.detalles },
      error.estado,
    )
  }
  c.header(cabeceraDeVersion, versionConCodigos)
  return c.json({ code: error.codigo, message: error.message, ...error.detalles }, error.estado)
}

function inesperado(causa: Error): ErrorDeAuth {
  if (causa instanceof SinLugar) return demasiadasPeticiones()
  // A value that the database cannot store, such as a text with a zero byte.
  if (causa instanceof ErrorDeBase && causa.code.startsWith('22')) {
    return new ErrorDeAuth(400, 'validation_failed', causa.message)
  }
  // Only the stack is logged: the error itself carries the values of the statement, password hashes among them.
  console.error('auth:', causa.stack)
  // A project's trigger or foreign key refused: its text may name things that are not the caller's to know.
  const mensaje = causa instanceof ErrorDeBase ? 'Database error' : 'Unexpected failure'
  return new ErrorDeAuth(500, 'unexpected_failure', mensaje)
}
