import { Rechazo } from './servir.ts'

const PROPOSITO = 'baja de promociones '
const enHexadecimal = (bytes: ArrayBuffer): string =>
  Array.from(new Uint8Array(bytes), (byte) => byte.toString(16).padStart(2, '0')).join('')

/** What only the project can sign; one text is compared with another by their signatures, whose likeness tells nothing. */
async function firmar(texto: string): Promise<string> {
  const llave = Deno.env.get('LLAVE_INTEGRACIONES')
  if (!llave) throw new Rechazo('Falta la llave con la que se firman las ligas')
  const bytes = new TextEncoder()
  const hmac = await crypto.subtle.importKey(
    'raw',
    bytes.encode(llave),
    { name: 'HMAC', hash: 'SHA-256' },
    false,
    ['sign'],
  )
  return enHexadecimal(await crypto.subtle.sign('HMAC', hmac, bytes.encode(texto)))
}

/** The part of the link `/baja?c=…&t=…` in a promotion that ends them for this customer. */
export async function ligaDeBaja(cliente: string): Promise<string> {
  return `/baja?${new URLSearchParams({ c: cliente, t: await firmar(PROPOSITO + cliente) })}`
}

/** The customer whom a link names; null for one that was not signed here. */
export async function clienteDeBaja(c: unknown, t: unknown): Promise<string | null> {
  if (typeof c !== 'string' || typeof t !== 'string') return null
  const firma = await firmar(PROPOSITO + c)
  return (await firmar(t)) === (await firmar(firma)) ? c : null
}
