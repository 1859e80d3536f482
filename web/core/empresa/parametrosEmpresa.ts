import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'

/** How a request to a public function of the backend names the restaurant, in its body or its address. */
export function parametrosEmpresa(): { company?: string } {
  const company = idEmpresaActual()
  return company ? { company } : {}
}

export function urlConEmpresa(url: string): string {
  const { company } = parametrosEmpresa()
  return company ? `${url}${url.includes('?') ? '&' : '?'}company=${encodeURIComponent(company)}` : url
}
