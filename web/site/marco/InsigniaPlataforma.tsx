/*
 * Links to the platform's root domain from a restaurant's footer, with the origin of the visit in
 * the query.
 */
import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'
import { FirmaPlataforma } from '@/core/empresa/FirmaPlataforma.tsx'

interface InsigniaPlataformaProps {
  /** The restaurant's short name, so that the platform learns where visitors come from. */
  readonly slug: string | undefined
  readonly oscuro: boolean
}

export function InsigniaPlataforma({ slug, oscuro }: InsigniaPlataformaProps) {
  // Encodes the values for the address. A missing or empty slug becomes `restaurante`, so the
  // campaign is never blank.
  const origen = new URLSearchParams({
    utm_source: 'sitio-restaurante',
    utm_medium: 'footer',
    utm_campaign: slug || 'restaurante',
  })
  return (
    <a
      href={`https://${dominioRaiz()}/?${origen}`}
      target="_blank"
      rel="noopener noreferrer"
      aria-label="Desarrollado con Tavrix"
      className="inline-flex min-h-11 items-center text-muted-foreground"
    >
      <FirmaPlataforma prefix="Desarrollado con" white={oscuro} />
    </a>
  )
}
