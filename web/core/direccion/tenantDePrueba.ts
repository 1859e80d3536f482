import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'

const CLAVE = claveAlmacenamiento('tenant-override')

/**
 * The restaurant that `?tenant=` names on a developer's machine, for this tab. On a real host the address alone
 * decides: there the parameter would dress one restaurant's page as another's.
 */
export function tenantDePrueba(conservar = false): string | null {
  try {
    if (!import.meta.env.DEV && !esHostLocal(window.location.host)) {
      sessionStorage.removeItem(CLAVE)
      return null
    }
    const pedido = new URLSearchParams(window.location.search).get('tenant')?.trim().toLowerCase()
    if (!pedido) return sessionStorage.getItem(CLAVE)
    if (conservar) sessionStorage.setItem(CLAVE, pedido)
    return pedido
  } catch {
    return null
  }
}

/** Whether a host can only be this machine or one of the same private network. */
export function esHostLocal(host: string): boolean {
  const nombre = host.toLowerCase().replace(/:\d+$/, '')
  if (['localhost', '127.0.0.1', '[::1]', '0.0.0.0'].includes(nombre) || nombre.endsWith('.localhost'))
    return true
  const [a, b] = /^(\d{1,3})\.(\d{1,3})\.\d{1,3}\.\d{1,3}$/.exec(nombre)?.slice(1).map(Number) ?? []
  if (a === undefined || b === undefined) return false
  return a === 10 || (a === 192 && b === 168) || (a === 172 && b >= 16 && b <= 31)
}
