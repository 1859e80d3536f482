import { type KeyObject, sign } from 'node:crypto'

/** Signs what `payloadQzValido` let through, in the form that QZ Tray takes. */
export function firmar(llave: KeyObject, texto: string): string {
  return sign('sha512', Buffer.from(texto), llave).toString('base64')
}
