import type { ContentfulStatusCode } from 'hono/utils/http-status'
import { SinLugar } from '../cupos/cupos.ts'
import { BaseAusente, ErrorDeBase } from '../database/errores.ts'
import { ErrorDeIdentidad, type RolDeBase } from '../identidad.ts'

interface Cuerpo {
  readonly code?: string
  readonly message: string
  readonly details?: unknown
  readonly hint?: string | null
}

/** A refusal with the status and the body that the hosted service gives. Thrown inside a transaction, it undoes it. */
export class ErrorRest extends Error {
  readonly estado: number
  readonly cuerpo: Cuerpo

  constructor(estado: number, code: string, message: string, mas: { details?: unknown; hint?: string } = {}) {
    super(message)
    this.estado = estado
    this.cuerpo = { code, message, details: mas.details ?? null, hint: mas.hint ?? null }
  }
}

interface RespuestaDeError {
  readonly estado: ContentfulStatusCode
  readonly cuerpo: Cuerpo
}

/** Without a code, so that clients take it for passing trouble and come back. */
const ausente: RespuestaDeError = { estado: 503, cuerpo: { message: 'The database is not available' } }

export function responderError(causa: unknown, rol: RolDeBase | null): RespuestaDeError {
  if (causa instanceof ErrorRest)
    return { estado: causa.estado as ContentfulStatusCode, cuerpo: causa.cuerpo }
  if (causa instanceof ErrorDeIdentidad) {
    return { estado: 401, cuerpo: { code: causa.codigo, message: causa.message, details: null, hint: null } }
  }
  if (causa instanceof BaseAusente || causa instanceof SinLugar) return ausente
  if (causa instanceof ErrorDeBase) {
    const estado = estadoDe(causa.code, rol)
    if (estado === 503) return ausente
    return {
      estado: estado as ContentfulStatusCode,
      cuerpo: {
        code: causa.code,
        message: causa.message,
        details: causa.detail ?? null,
        hint: causa.hint ?? null,
      },
    }
  }
  console.error('rest:', causa)
  return { estado: 500, cuerpo: { message: 'Internal server error' } }
}

/** The status for each code, or for the longest beginning of a code; everything else is the caller's mistake. */
const estadosPorCodigo: Readonly<Record<string, number>> = {
  '08': 503,
  '09': 500,
  '0L': 403,
  '0P': 403,
  '23503': 409,
  '23505': 409,
  '25': 500,
  '25006': 405,
  '28': 403,
  '2D': 500,
  '38': 500,
  '39': 500,
  '3B': 500,
  '40': 500,
  '42883': 404,
  '42P01': 404,
  '42P17': 500,
  '53': 503,
  '53400': 500,
  '55': 500,
  '57': 500,
  '57P01': 503,
  '57P02': 503,
  '57P03': 503,
  '58': 500,
  F0: 500,
  HV: 500,
  P0: 500,
  P0001: 400,
  XX: 500,
}

function estadoDe(codigo: string, rol: RolDeBase | null): number {
  // 401 where nobody is signed in, since signing in may help; 403 where somebody is.
  if (codigo === '42501') return rol === 'anon' ? 401 : 403
  const propio = /^PT([2-5]\d\d)$/.exec(codigo)?.[1]
  if (propio) return Number(propio)
  return estadosPorCodigo[codigo] ?? estadosPorCodigo[codigo.slice(0, 2)] ?? 400
}
