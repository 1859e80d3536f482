import { normalizarTenant } from '@/core/direccion/normalizarTenant.ts'

interface DestinoDeEnlace {
  readonly tenant: string | null
  /** Path and query inside the app. */
  readonly path: string
}

/**
 * What a link that opens the phone app leads to. In the app's own links (`tavrix://menu/tacos?tenant=…`) the host
 * is the first step of the path.
 */
export function tenantDeUrl(direccion: string): DestinoDeEnlace {
  if (!URL.canParse(direccion)) return { tenant: null, path: '/' }
  const url = new URL(direccion)
  const esWeb = /^https?:$/.test(url.protocol)
  const pedido = normalizarTenant(url.searchParams.get('tenant'))
  url.searchParams.delete('tenant')
  const pasos = [url.host, ...url.pathname.split('/')].filter(Boolean)
  const ruta = esWeb ? url.pathname : `/${pasos.join('/')}`
  return { tenant: pedido ?? (esWeb ? normalizarTenant(url.host) : null), path: ruta + url.search }
}
