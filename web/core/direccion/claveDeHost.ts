import { tenantDePrueba } from '@/core/direccion/tenantDePrueba.ts'
import { tenantNativo } from '@/core/direccion/tenantNativo.ts'
import { PROTOCOLOS_EMPAQUETADOS } from '@/core/dominio/protocoloMovil.ts'
import { tenantPorOmision } from '@/core/dominio/tenantPorOmision.ts'

declare global {
  /** What the cash-register app tells the page that it opens in its window. */
  interface PuenteCaja {
    readonly host?: string | null
    readonly slug?: string | null
    readonly origen?: string | null
  }
  interface Window {
    readonly tavrixCaja?: PuenteCaja
  }
}

/** What the backend finds this page's restaurant by: mostly the page's host, port included. */
export function claveDeHost(): string | null {
  const { host, protocol } = window.location
  const sinDireccionPropia = esHostLoopback(host) || PROTOCOLOS_EMPAQUETADOS.includes(protocol)
  return (
    tenantNativo() ||
    tenantDePrueba(true) ||
    hostDeCaja(host, protocol) ||
    (sinDireccionPropia && tenantPorOmision()) ||
    host ||
    tenantPorOmision()
  )
}

/** The restaurant's host as the cash-register app knows it, while its window shows the page from the local copy. */
export function hostDeCaja(host: string, protocolo: string): string | null {
  const puente = window.tavrixCaja
  if (!puente || (!esHostLoopback(host) && /^https?:$/.test(protocolo))) return null
  const origen = puente.origen && URL.canParse(puente.origen) ? new URL(puente.origen).host : null
  return limpio(puente.host) || limpio(puente.slug) || limpio(origen)
}

function esHostLoopback(host: string): boolean {
  return /^(localhost|127\.0\.0\.1|\[::1\]|0\.0\.0\.0)?(:\d+)?$/.test(host)
}

function limpio(texto: unknown): string | null {
  return typeof texto === 'string' ? texto.trim().toLowerCase() || null : null
}
