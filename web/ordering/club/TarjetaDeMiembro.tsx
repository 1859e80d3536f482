/*
 * Draws the member's card from the club data it is given: level, balance, today's percentage, card
 * code and the terms beneath. It holds no state, so a new balance appears when the parent passes
 * data that was read again.
 */
import { LogoRestaurante } from '@/core/empresa/LogoRestaurante.tsx'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { nombreDeNivel } from '@/ordering/club/EstadoClub.ts'
import { enPesos } from '@/ordering/club/enPesos.ts'
import { listaDiasDobles } from '@/ordering/club/listaDiasDobles.ts'
import type { FichaDelClub } from '@/site/cliente/Cliente.ts'
import { unirClases } from '@/ui/unirClases.ts'

/** The member's card, to be shown at the till. */
export function TarjetaDeMiembro({ club }: { readonly club: FichaDelClub }) {
  const { nivel, saldo, pct_hoy, codigo, pct_base, pct_dias, dias_dobles, vence_at } = club
  // Weekday numbers become a phrase, such as [5, 6, 7] to "viernes, sábados y domingos". An empty
  // phrase hides the percentage of those days, and so does a pct_dias that is not above pct_base.
  const dias = listaDiasDobles(dias_dobles)
  // The level badge and the balance band share this pair of background and text colours. Any level
  // other than 'oro' takes the primary colours.
  const color = nivel === 'oro' ? 'bg-[#c9973f] text-[#1d1405]' : 'bg-primary text-primary-foreground'
  // The last paragraph tells the expiry only when there is both a date and a balance above 0,
  // since an empty balance has nothing to lose.
  return (
    <section
      aria-label="Tarjeta del Club"
      className="overflow-hidden rounded-3xl bg-[#17191f] text-white shadow-xl"
    >
      <header className="flex items-center justify-between gap-4 px-6 py-5">
        <LogoRestaurante onDark className="h-9 w-auto max-w-44" />
        <span className={unirClases('rounded-full px-3.5 py-1 text-sm font-semibold', color)}>
          {nombreDeNivel(nivel)}
        </span>
      </header>
      <div className={unirClases('px-6 py-5', color)}>
        <p className="text-sm font-medium">Saldo para usar</p>
        <p className="text-5xl font-bold tracking-tight tabular-nums">{enPesos(saldo)}</p>
      </div>
      <dl className="flex justify-between gap-4 px-6 pt-5">
        <div>
          <dt className="text-sm text-white/75">Hoy ganas</dt>
          <dd className="text-2xl font-semibold tabular-nums">{pct_hoy} %</dd>
        </div>
        <div className="text-right">
          <dt className="text-sm text-white/75">Tarjeta</dt>
          <dd className="font-mono text-2xl font-semibold tracking-wider">{codigo}</dd>
        </div>
      </dl>
      <p className="px-6 pt-4 pb-5 text-sm text-pretty text-white/75">
        {pct_base} % siempre
        {dias && Number(pct_dias) > Number(pct_base) && ` · ${pct_dias} % los ${dias}`}
        {vence_at &&
          saldo > 0 &&
          ` · tu saldo vence el ${formatearFecha(vence_at, { day: 'numeric', month: 'long' })} si no compras antes`}
      </p>
    </section>
  )
}
