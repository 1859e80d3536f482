import { DatabaseError } from 'pg'

/** What the database says of a statement that it refuses; the hosted service hands these fields on to its callers. */
interface Rechazo {
  readonly message: string
  readonly severity?: string | undefined
  readonly code?: string | undefined
  readonly detail?: string | undefined
  readonly hint?: string | undefined
  readonly position?: string | undefined
}

export class ErrorDeBase extends Error {
  readonly severity: string
  readonly code: string
  readonly detail: string | undefined
  readonly hint: string | undefined
  readonly position: string | undefined

  constructor({ message, severity = 'ERROR', code = 'XX000', detail, hint, position }: Rechazo) {
    super(message)
    this.severity = severity
    this.code = code
    this.detail = detail
    this.hint = hint
    this.position = position
  }
}

/** The database cannot be asked at the moment: it is starting, closed, out of reach or has no room for one more. */
export class BaseAusente extends Error {
  constructor(causa?: unknown) {
    super('The database is not available, try again', { cause: causa })
  }
}

/** Connection lost or refused, no room for one more, shutting down, starting. */
const codigosDeAusencia = /^(08|53300|57P0[1-5])/

/** An error of the client library as the rest of the server knows it. */
export function traducir(causa: unknown): Error {
  if (causa instanceof DatabaseError) {
    return codigosDeAusencia.test(causa.code ?? '') ? new BaseAusente(causa) : new ErrorDeBase(causa)
  }
  // A value that cannot be sent is our own mistake; anything else befell the connection.
  return causa instanceof TypeError ? causa : new BaseAusente(causa)
}
