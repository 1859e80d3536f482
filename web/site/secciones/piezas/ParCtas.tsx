import { Link } from 'react-router'
import { type Cta, destinoCta, TEXTOS_CTA } from '@/site/documento/llamadaAccion.ts'
import { Button } from '@/ui/Button.tsx'

interface ParCtasProps {
  readonly cta: Cta
  readonly texto?: string
}

/** A section's main button and, beside it, the other way to reach the restaurant. */
export function ParCtas({ cta, texto }: ParCtasProps) {
  return (
    <div className="flex flex-wrap gap-3">
      <BotonCta cta={cta} texto={texto ?? TEXTOS_CTA[cta]} variant="default" />
      {cta === 'whatsapp' ? (
        <BotonCta cta="menu" texto={TEXTOS_CTA.menu} variant="outline" />
      ) : (
        <BotonCta cta="whatsapp" texto="WhatsApp" variant="outline" />
      )}
    </div>
  )
}

interface BotonCtaProps {
  readonly cta: Cta
  readonly texto: string
  readonly variant: 'default' | 'outline'
}

function BotonCta({ cta, texto, variant }: BotonCtaProps) {
  const destino = destinoCta(cta)
  if (!destino) return null
  return (
    <Button asChild variant={variant}>
      {destino.interno ? (
        <Link to={destino.href}>{texto}</Link>
      ) : (
        <a href={destino.href} target="_blank" rel="noopener noreferrer">
          {texto}
        </a>
      )}
    </Button>
  )
}
