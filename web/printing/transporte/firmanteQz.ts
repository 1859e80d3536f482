import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { FirmanteQz } from '@/printing/transporte/ConexionQz.ts'
import { puenteCaja } from '@/printing/transporte/puenteCaja.ts'

const FALLO = 'No se pudo firmar la impresión'
const LIMITE_MS = 15_000

/**
 * Public half of the key with which the backend signs. Builds pass it in one line, with \n for its line ends. On a page
 * that came over plain http the browser makes no digest, without which nothing is signed.
 */
const CERTIFICADO: string = globalThis.crypto?.subtle
  ? (import.meta.env.VITE_CERTIFICADO_QZ ?? '').replaceAll('\\n', '\n').trim()
  : ''

/** Speaks for this page to QZ Tray: with the cash-register app's own key, else with that of the platform. */
export const firmanteQz: FirmanteQz = {
  async certificado() {
    return (await puenteCaja()?.certificadoQz()) ?? (CERTIFICADO || null)
  },
  async firmar(peticion) {
    const puente = puenteCaja()
    if (puente) return puente.firmarQz(peticion)
    // Nobody has a key: QZ Tray asks the person at the computer instead.
    if (!CERTIFICADO) return ''
    const { data, error } = await clienteBackend.functions.invoke('qz-sign', {
      body: { request: await sha256Hex(peticion), payload: peticion },
      timeout: LIMITE_MS,
    })
    if (error || typeof data !== 'string') throw new Error(FALLO)
    return data
  },
}

async function sha256Hex(texto: string): Promise<string> {
  const resumen = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(texto))
  return Array.from(new Uint8Array(resumen), (byte) => byte.toString(16).padStart(2, '0')).join('')
}
