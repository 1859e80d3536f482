import { Check, ChevronRight } from 'lucide-react'
import { PASOS_SITIO_IA, type PasoIA } from '@/builder/ia/pasos/pasosSitioIA.ts'
import { unirClases } from '@/ui/unirClases.ts'

export function BarraPasos({ paso }: { readonly paso: PasoIA }) {
  const actual = PASOS_SITIO_IA.findIndex(({ pasos }) => pasos.includes(paso))
  if (actual < 0) return null
  return (
    <ol aria-label="Pasos" className="flex flex-wrap items-center gap-x-1.5 gap-y-1 text-sm sm:gap-x-2.5">
      {PASOS_SITIO_IA.map(({ titulo }, i) => (
        <li
          key={titulo}
          aria-current={i === actual ? 'step' : undefined}
          className={unirClases(
            'flex items-center gap-1.5 text-muted-foreground sm:gap-2.5',
            i <= actual && 'text-foreground',
            i === actual && 'font-semibold',
          )}
        >
          {i > 0 && <ChevronRight aria-hidden className="size-4 text-muted-foreground max-sm:size-3" />}
          <span className="flex items-center gap-1">
            {i < actual && <Check aria-hidden className="size-4 text-success max-sm:size-3.5" />}
            {titulo}
          </span>
        </li>
      ))}
    </ol>
  )
}
