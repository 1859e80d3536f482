import type { Cta } from '@/site/documento/llamadaAccion.ts'
import { BotonCta } from '@/site/secciones/piezas/BotonCta.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface ParCtasProps {
  readonly cta: Cta
  readonly texto?: string | undefined
  /** Whether the buttons stand on a dark background. */
  readonly claro?: boolean
  readonly centrado?: boolean
}

/** A section's main button and, beside it, the other way to reach the restaurant. */
export function ParCtas({ cta, texto, claro = false, centrado = false }: ParCtasProps) {
  const segunda = claro ? 'claro' : 'contorno'
  return (
    <div className={unirClases('flex flex-wrap gap-3', centrado && 'justify-center')}>
      <BotonCta cta={cta} texto={texto} />
      {cta === 'whatsapp' ? (
        <BotonCta cta="menu" variante={segunda} />
      ) : (
        <BotonCta cta="whatsapp" texto="WhatsApp" variante={segunda} />
      )}
    </div>
  )
}
