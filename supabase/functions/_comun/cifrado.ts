import { Rechazo } from './servir.ts'

/** Tells how a text was encrypted. Another method gets another word, so that what was stored before stays legible. */
const VERSION = 'v1'
const LARGO_DE_VECTOR = 12

const aTexto = (bytes: Uint8Array): string => btoa(String.fromCharCode(...bytes))
const aBytes = (texto: string) => Uint8Array.from(atob(texto), (letra) => letra.charCodeAt(0))

async function llaveMaestra() {
  const llave = Deno.env.get('LLAVE_INTEGRACIONES')
  if (!llave) throw new Rechazo('Falta la llave con la que se guardan las integraciones')
  return crypto.subtle.importKey('raw', aBytes(llave), 'AES-GCM', false, ['encrypt', 'decrypt'])
}

/** Encrypts a text for one place: copied to another row, it cannot be read there. */
export async function cifrar(texto: string, lugar: string): Promise<string> {
  const iv = crypto.getRandomValues(new Uint8Array(LARGO_DE_VECTOR))
  const additionalData = new TextEncoder().encode(lugar)
  const cifrado = await crypto.subtle.encrypt(
    { name: 'AES-GCM', iv, additionalData },
    await llaveMaestra(),
    new TextEncoder().encode(texto),
  )
  return [VERSION, aTexto(iv), aTexto(new Uint8Array(cifrado))].join(':')
}

/** Fails for what was encrypted with another key or for another place, and for what is no encrypted text at all. */
export async function descifrar(guardado: string, lugar: string): Promise<string> {
  const [version, iv = '', cifrado = ''] = guardado.split(':')
  if (version !== VERSION) throw new Error(`What is stored for ${lugar} is not encrypted in a known way`)
  const additionalData = new TextEncoder().encode(lugar)
  const llave = await llaveMaestra()
  const texto = await crypto.subtle
    .decrypt({ name: 'AES-GCM', iv: aBytes(iv), additionalData }, llave, aBytes(cifrado))
    .catch(() => {
      throw new Error(`LLAVE_INTEGRACIONES does not open what is stored for ${lugar}`)
    })
  return new TextDecoder().decode(texto)
}
