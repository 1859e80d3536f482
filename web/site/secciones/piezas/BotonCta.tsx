import { ArrowRight } from 'lucide-react'
import { Link } from 'react-router'
import { type Cta, destinoCta, TEXTOS_CTA } from '@/site/documento/llamadaAccion.ts'
import { modosDePedir } from '@/site/pedidos/comoSePide.ts'
import { GlifoWhatsApp } from '@/site/secciones/piezas/GlifoWhatsApp.tsx'

interface BotonCtaProps {
  readonly cta: Cta
  readonly texto?: string | undefined
  /** "claro" stands over pictures, "invertido" on the restaurant's main colour. */
  readonly variante?: 'primario' | 'claro' | 'contorno' | 'invertido'
}

/** Leads to the menu or to a chat; nothing where the restaurant cannot be reached that way. */
export function BotonCta({ cta, texto: propio, variante = 'primario' }: BotonCtaProps) {
  const destino = destinoCta(cta)
  const texto = propio ?? TEXTOS_CTA[cta === 'pedir' && !modosDePedir() ? 'menu' : cta]
  if (!destino) return null
  const clases = `sitio-btn sitio-btn-${variante}`
  if (destino.interno) {
    return (
      <Link to={destino.href} className={clases}>
        {texto}
        <ArrowRight className="sitio-flecha" aria-hidden />
      </Link>
    )
  }
  return (
    <a href={destino.href} target="_blank" rel="noopener noreferrer" className={clases}>
      <GlifoWhatsApp />
      {texto}
    </a>
  )
}
