/*
 * Decides whether a page belongs to the platform itself or to a restaurant. The decision is a
 * function of plain values; a thin wrapper feeds it the window's address, the tab's remembered
 * restaurant and the build's default.
 */
import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'
import { PROTOCOLOS_EMPAQUETADOS } from '@/core/dominio/protocoloMovil.ts'
import { tenantPorOmision } from '@/core/dominio/tenantPorOmision.ts'
import { recordadoEnPestana } from '@/core/local/memoriaDePestana.ts'

interface Pagina {
  readonly hostname: string
  readonly search: string
  readonly protocol: string
  /** Restaurant chosen for this tab on a development host. */
  readonly override: string | null
  readonly defaultTenant: string | null
  readonly domain?: string
}

const HOSTS_LOCALES = ['localhost', '127.0.0.1', '[::1]', '0.0.0.0', '']

/** Whether a page with this address is the platform's own, and no restaurant's. */
export function esHostPlataforma(pagina: Pagina): boolean {
  const host = pagina.hostname.toLowerCase()
  const dominio = (pagina.domain ?? dominioRaiz()).toLowerCase()
  // Comes before the host is looked at: a packaged page is never the platform's, even if its host
  // reads like the root domain.
  if (PROTOCOLOS_EMPAQUETADOS.includes(pagina.protocol)) return false
  if ([dominio, `www.${dominio}`, `app.${dominio}`].includes(host)) return true
  if (!HOSTS_LOCALES.includes(host)) return false
  // A local host is the platform's only while none of the three sources names a restaurant.
  return !new URLSearchParams(pagina.search).get('tenant') && !pagina.override && !pagina.defaultTenant
}

export function esSitioPlataforma(): boolean {
  if (typeof window === 'undefined') return false
  const { hostname, search, protocol } = window.location
  return esHostPlataforma({
    hostname,
    search,
    protocol,
    override: recordadoEnPestana('tavrix-tenant-override'),
    defaultTenant: tenantPorOmision(),
  })
}
