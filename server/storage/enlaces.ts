import { createHmac } from 'node:crypto'
import { errors, type JWTPayload, jwtVerify, SignJWT } from 'jose'
import { ErrorDeArchivo } from './errores.ts'

/** Signs links. A token opens the one path it was made for, until it expires. */
export class Enlaces {
  readonly #clave: Uint8Array

  constructor(firma: string) {
    // A key of its own: no access token can pass for a link, nor a link for an access token.
    this.#clave = createHmac('sha256', firma).update('storage links').digest()
  }

  /** The path with its token, relative to the service's address. */
  async firmar(ruta: string, segundos: number, datos: JWTPayload = {}): Promise<string> {
    const token = await new SignJWT({ ...datos, url: ruta })
      .setProtectedHeader({ alg: 'HS256' })
      .setIssuedAt()
      .setExpirationTime(Math.floor(Date.now() / 1000) + segundos)
      .sign(this.#clave)
    return `${ruta}?token=${token}`
  }

  async abrir(ruta: string, token: string | undefined): Promise<JWTPayload> {
    try {
      const { payload } = await jwtVerify(token ?? '', this.#clave, { algorithms: ['HS256'] })
      if (payload.url === ruta) return payload
    } catch (causa) {
      if (causa instanceof errors.JWTExpired) throw new ErrorDeArchivo(400, 'InvalidJWT', 'jwt expired')
      if (!(causa instanceof errors.JOSEError)) throw causa
    }
    throw new ErrorDeArchivo(400, 'InvalidSignature', 'The link is not valid for this file')
  }
}
