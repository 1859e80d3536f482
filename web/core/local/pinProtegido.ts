import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'

/** A PIN as the queue keeps it. A plain text does not fit in its place, so none can be stored by mistake. */
export type PinProtegido = { readonly cifrado: string } | { readonly enMemoria: string }

const CLAVE_LLAVE = 'llave-pin'
const LARGO_IV = 12

/**
 * Encrypted with a key that the browser uses but never hands out. Over plain http browsers encrypt nothing: there
 * the PIN stays in the memory of the open tabs, and a manager types it again once the last of them was closed.
 */
export async function protegerPin(pin: string): Promise<PinProtegido> {
  // A device without room left cannot keep the key either, and sells on line all the same.
  const clave = sabeCifrar() ? await llave().catch(() => null) : null
  if (!clave) return recordar(pin)
  const iv = crypto.getRandomValues(new Uint8Array(LARGO_IV))
  const texto = new TextEncoder().encode(pin)
  const cifrado = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, clave, texto)
  return { cifrado: aTexto(new Uint8Array([...iv, ...new Uint8Array(cifrado)])) }
}

/** The PIN as it was typed, for the one call that needs it; null when this device no longer knows it. */
export async function revelarPin(pin: PinProtegido): Promise<string | null> {
  if ('enMemoria' in pin) return pines.get(pin.enMemoria) ?? null
  const clave = await llave()
  const datos = deTexto(pin.cifrado)
  const iv = datos.subarray(0, LARGO_IV)
  try {
    const texto = await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, clave, datos.subarray(LARGO_IV))
    return new TextDecoder().decode(texto)
  } catch {
    // The PIN was encrypted with another key: the browser's storage was cleared in part.
    return null
  }
}

/** Browsers encrypt only with `subtle`, and only the indexed database can keep a `CryptoKey` when the page closes. */
function sabeCifrar(): boolean {
  return Boolean(globalThis.crypto?.subtle && globalThis.indexedDB)
}

async function llave(): Promise<CryptoKey> {
  const guardada = await almacenLocal().get<CryptoKey>(CLAVE_LLAVE)
  if (guardada) return guardada
  const nueva = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ])
  // Another tab may have made a key meanwhile, and used it.
  return (await almacenLocal().cambiar<CryptoKey>(CLAVE_LLAVE, (otra) => otra ?? nueva)) ?? nueva
}

const aTexto = (bytes: Uint8Array) => btoa(String.fromCharCode(...bytes))
const deTexto = (texto: string) => Uint8Array.from(atob(texto), (letra) => letra.charCodeAt(0))

const pines = new Map<string, string>()
/** Whichever tab sends the queue needs the PINs that were typed in the others. */
const otrasPestanas = sabeCifrar() ? null : compartirPines()

function recordar(pin: string): PinProtegido {
  const id = nuevoUuid()
  pines.set(id, pin)
  otrasPestanas?.postMessage([[id, pin]])
  return { enMemoria: id }
}

function compartirPines(): BroadcastChannel | null {
  if (!globalThis.BroadcastChannel) return null
  const canal = new BroadcastChannel('tavrix-pines')
  canal.onmessage = ({ data }: MessageEvent<[string, string][] | 'recien abierta'>) => {
    if (data === 'recien abierta') canal.postMessage([...pines])
    else for (const [id, pin] of data) pines.set(id, pin)
  }
  canal.postMessage('recien abierta')
  return canal
}
