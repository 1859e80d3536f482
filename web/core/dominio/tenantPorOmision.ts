/** The restaurant that a build opens where the address names none: on local hosts and in packaged apps. */
export function tenantPorOmision(): string | null {
  return (import.meta.env.VITE_TENANT_POR_OMISION ?? '').trim().toLowerCase() || null
}
