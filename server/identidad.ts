import { errors, jwtVerify } from 'jose'
import type { Claves } from './claves.ts'

export type RolDeBase = 'anon' | 'authenticated' | 'service_role'

export interface Reclamos {
  readonly role: RolDeBase
  readonly sub?: string
  readonly session_id?: string
  readonly exp?: number
  readonly [nombre: string]: unknown
}

/** Who asks: the database role and the token's claims, as the row policies read them. */
export interface Identidad {
  readonly rol: RolDeBase
  readonly reclamos: Reclamos
  /** Lower-case request headers; policies read the restaurant that a public page names from them. */
  readonly cabeceras: Readonly<Record<string, string>>
  readonly metodo: string
  readonly ruta: string
  /** Whose share of the database the request counts for; without it, only that of the role. */
  readonly quien?: string | undefined
  /** The restaurant for which a function of the project asks. */
  readonly casa?: string | undefined
  /** Tells that the caller has gone away and waits for no answer. */
  readonly senal?: AbortSignal
}

/** A refused key or token, with the code that the official client library tells apart. */
export class ErrorDeIdentidad extends Error {
  readonly codigo: 'PGRST301' | 'PGRST303'
  constructor(codigo: 'PGRST301' | 'PGRST303', mensaje: string) {
    super(mensaje)
    this.codigo = codigo
  }
}

/** The token of an `Authorization` header. */
export function portadorDe(cabeceras: Headers): string | undefined {
  return /^Bearer\s+(\S+)$/i.exec(cabeceras.get('authorization') ?? '')?.[1]
}

const rolesDeBase = new Set<unknown>(['anon', 'authenticated', 'service_role'])
const tokensRecordados = 10_000

/** Checks access tokens and keys. Verified tokens are remembered, since a screen sends the same one hundreds of times. */
export class Verificador {
  readonly #secreto: Uint8Array
  readonly #vistos = new Map<string, Promise<Reclamos>>()

  constructor(claves: Claves) {
    this.#secreto = new TextEncoder().encode(claves.firma)
  }

  async reclamos(token: string): Promise<Reclamos> {
    let vistos = this.#vistos.get(token)
    if (!vistos) {
      // Remembered before it is checked: a till that starts sends it with six requests at once.
      vistos = this.#verificar(token)
      vistos.catch(() => this.#vistos.delete(token))
      if (this.#vistos.size >= tokensRecordados) this.#vistos.clear()
      this.#vistos.set(token, vistos)
    }
    const reclamos = await vistos
    if (reclamos.exp === undefined || reclamos.exp * 1000 > Date.now()) return reclamos
    this.#vistos.delete(token)
    throw new ErrorDeIdentidad('PGRST303', 'JWT expired')
  }

  /** The identity behind a request: its bearer token, or the key alone when nobody is signed in. */
  async identidad(peticion: Request): Promise<Identidad> {
    const cabeceras = Object.fromEntries(peticion.headers)
    const token = portadorDe(peticion.headers) ?? cabeceras.apikey
    if (!token) throw new ErrorDeIdentidad('PGRST301', 'No API key found in request')
    const reclamos = await this.reclamos(token)
    return {
      rol: reclamos.role,
      reclamos,
      cabeceras,
      metodo: peticion.method,
      ruta: new URL(peticion.url).pathname,
      quien: reclamos.sub,
      casa: (reclamos.role === 'service_role' && cabeceras['x-tavrix-casa']) || undefined,
      senal: peticion.signal,
    }
  }

  async #verificar(token: string): Promise<Reclamos> {
    try {
      const { payload } = await jwtVerify(token, this.#secreto, { algorithms: ['HS256'] })
      if (!rolesDeBase.has(payload.role)) throw new ErrorDeIdentidad('PGRST301', 'JWT carries no known role')
      return payload as Reclamos
    } catch (causa) {
      if (causa instanceof ErrorDeIdentidad) throw causa
      if (causa instanceof errors.JWTExpired) throw new ErrorDeIdentidad('PGRST303', 'JWT expired')
      throw new ErrorDeIdentidad('PGRST301', 'JWT could not be verified')
    }
  }
}
