/** A restaurant's name on the platform, or null when it lives under a domain of its own. */
export function slugDe(origen: string | null, dominio: string): string | null {
  const host = URL.parse(origen ?? '')?.hostname ?? ''
  if (!host.endsWith(`.${dominio}`)) return null
  const slug = host.slice(0, -dominio.length - 1)
  return slug === '' || slug.includes('.') ? null : slug
}
