import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'

/**
 * The restaurant that an address names, as somebody types or shares it: its name under the platform's domain, or
 * a domain of its own. The platform's own address names none.
 */
export function normalizarTenant(direccion: string | null | undefined): string | null {
  const host = (direccion ?? '')
    .trim()
    .toLowerCase()
    .replace(/^[a-z][a-z0-9+.-]*:\/\//, '')
    .replace(/[/?#:].*$/s, '')
    .replace(/^www\./, '')
    .replace(/\.$/, '')
  const raiz = dominioRaiz()
  if (!/^[a-z0-9.-]+$/.test(host) || host === raiz) return null
  if (!host.endsWith(`.${raiz}`)) return host
  const nombre = host.slice(0, -raiz.length - 1)
  return nombre && !nombre.includes('.') ? nombre : null
}
