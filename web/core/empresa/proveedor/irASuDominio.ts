import { esRutaDeApp } from '@/core/dominio/esRutaDeApp.ts'
import { llegadaPorEnlace } from '@/core/dominio/llegadaPorEnlace.ts'

const MARCA = 'tavrix-enviado-a'
const LIMITE_MS = 4_000

/**
 * Sends a visitor on to the restaurant's own domain. Only to one that answers, since domains run out; only once, since
 * some providers send the domain's visits back here; and nobody who has begun to use the page, for the cart stays behind.
 */
export async function irASuDominio(dominio: string | null | undefined): Promise<void> {
  const { protocol, hostname, pathname } = window.location
  // A server in the house has no certificate for the domain.
  if (!dominio || protocol !== 'https:' || hostname === dominio || esRutaDeApp(pathname)) return
  // Whom a link in a mail has signed in here would be a stranger there.
  if (llegadaPorEnlace()) return
  try {
    if (sessionStorage.getItem(MARCA) === dominio) return
    await fetch(`https://${dominio}/healthz`, { mode: 'no-cors', signal: AbortSignal.timeout(LIMITE_MS) })
    if (navigator.userActivation?.hasBeenActive) return
    sessionStorage.setItem(MARCA, dominio)
  } catch {
    return
  }
  const direccion = new URL(window.location.href)
  direccion.host = dominio
  // What stands there may be keys to an account, and the domain is the restaurant's own.
  direccion.hash = ''
  window.location.replace(direccion)
}
