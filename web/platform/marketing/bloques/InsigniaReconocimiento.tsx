/*
 * Shows the prize and its event from `CASO_EXITO` beside a medal, so new wording is entered in the
 * data and not here.
 */
import { clsx } from 'clsx'
import { Award } from 'lucide-react'
import { CASO_EXITO } from '@/platform/marketing/contenido/datosDeMuestra.ts'

/** The distinction of the first restaurant: red, or with `claro` white. */
export function InsigniaReconocimiento({ claro = false }: { readonly claro?: boolean }) {
  // Without `claro` the `&&` expressions give false, which `clsx` drops, and the icon and the
  // small line inherit white; on the white ground each needs a colour of its own.
  return (
    <div
      className={clsx(
        'inline-flex max-w-72 items-center gap-3 rounded-2xl py-3 pr-5 pl-4 text-left',
        claro
          ? 'bg-white text-marino shadow-noche/25 shadow-xl'
          : 'bg-premio text-white shadow-lg shadow-premio/35',
      )}
    >
      <Award aria-hidden className={clsx('size-7 shrink-0', claro && 'text-premio')} />
      <p className="leading-tight">
        <span
          className={clsx(
            'block font-medium text-[0.6875rem] uppercase tracking-wider',
            claro && 'text-muted-foreground',
          )}
        >
          {CASO_EXITO.premioEvento}
        </span>
        <strong className="mt-0.5 block text-sm">{CASO_EXITO.premio}</strong>
      </p>
    </div>
  )
}
