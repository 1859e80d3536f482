/*
 * Draws a small rounded label whose colours come from one table of tones. The component takes its
 * `tono` prop from that table and the exported type is derived from it too, so a tone added there
 * reaches both.
 */
import { cva, type VariantProps } from 'class-variance-authority'
import type { ComponentProps } from 'react'
import { unirClases } from '@/ui/unirClases.ts'

const estilos = cva(
  'inline-flex items-center gap-1 rounded-full px-2.5 py-0.5 text-xs font-medium whitespace-nowrap max-[17rem]:whitespace-normal [&_svg]:size-3',
  {
    variants: {
      tono: {
        neutro: 'bg-secondary text-secondary-foreground',
        marca: 'bg-primary text-primary-foreground inset-ring inset-ring-orilla',
        exito: 'bg-success/12 text-success',
        alerta: 'bg-warning/14 text-warning',
        info: 'bg-info/12 text-info',
        peligro: 'bg-destructive/12 text-destructive',
        espera: 'bg-purple-600/12 text-purple-800 dark:bg-purple-400/16 dark:text-purple-300',
      },
    },
    defaultVariants: { tono: 'neutro' },
  },
)

/**
 * `VariantProps` also admits null and undefined; without them the seven names remain.
 */
export type TonoInsignia = NonNullable<VariantProps<typeof estilos>['tono']>

/** A short state, told by its word; the tone only repeats it. */
export function Insignia({
  tono,
  className,
  ...resto
}: ComponentProps<'span'> & VariantProps<typeof estilos>) {
  // When `tono` is left out, `defaultVariants` makes it "neutro".
  return <span className={unirClases(estilos({ tono }), className)} {...resto} />
}
