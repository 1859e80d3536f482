/*
 * Shows how far the owner has come along the road to a site, marking the steps behind and the
 * current one. Several inner states share one shown step, so the bar looks up the group that holds
 * `paso` and compares positions with it.
 */
import { Check, ChevronRight } from 'lucide-react'
import { PASOS_SITIO_IA, type PasoIA } from '@/builder/ia/pasos/pasosSitioIA.ts'
import { unirClases } from '@/ui/unirClases.ts'

export function BarraPasos({ paso }: { readonly paso: PasoIA }) {
  // For 'esperando' this is 2: the steps at 0 and 1 get a check, and "Generar" is current.
  const actual = PASOS_SITIO_IA.findIndex(({ pasos }) => pasos.includes(paso))
  // States such as 'intro' or 'falla' belong to no group, and then there is no bar.
  if (actual < 0) return null
  return (
    <ol
      aria-label="Pasos"
      className="flex items-center justify-between gap-1 text-xs sm:justify-start sm:gap-2.5 sm:text-sm"
    >
      {PASOS_SITIO_IA.map(({ titulo }, i) => (
        <li
          key={titulo}
          aria-current={i === actual ? 'step' : undefined}
          className={unirClases(
            'flex items-center gap-1 text-muted-foreground sm:gap-2.5',
            i <= actual && 'text-foreground',
            i === actual && 'font-semibold',
          )}
        >
          {i > 0 && <ChevronRight aria-hidden className="size-4 text-muted-foreground max-sm:hidden" />}
          <span className="flex items-center gap-1">
            {i < actual && <Check aria-hidden className="size-4 text-success max-sm:size-3" />}
            {titulo}
          </span>
        </li>
      ))}
    </ol>
  )
}
