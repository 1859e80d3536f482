/** What the database says of a statement that it refuses; the hosted service hands these fields on to its callers. */
export interface Rechazo {
  readonly message: string
  readonly severity: string
  readonly code: string
  readonly detail?: string
  readonly hint?: string
  readonly position?: string
}

export class ErrorDeBase extends Error implements Rechazo {
  readonly severity: string
  readonly code: string
  readonly detail?: string
  readonly hint?: string
  readonly position?: string

  constructor({ message, severity, code, detail, hint, position }: Rechazo) {
    super(message)
    this.severity = severity
    this.code = code
    this.detail = detail
    this.hint = hint
    this.position = position
  }
}

/** The database cannot be asked at the moment: it is being opened again, or closed. */
export class BaseAusente extends Error {
  constructor() {
    super('The database is not available, try again')
  }
}

/** The database folder is there, but no database comes out of it. Nothing in it was changed. */
export class ErrorDeBaseDanada extends Error {}
