import { Flame } from 'lucide-react'
import type { PromoDelDia } from '@/site/menu/PromoDelDia.ts'
import { TarjetaPlatillo } from '@/site/menu/TarjetaPlatillo.tsx'

interface BloquePromoDelDiaProps {
  readonly promo: PromoDelDia
  readonly onAdd: unknown
  readonly insignias: ReadonlyMap<string, string> | undefined
}

export function BloquePromoDelDia({ promo, onAdd, insignias }: BloquePromoDelDiaProps) {
  const { oferta, cuantos, canales, products } = promo
  return (
    <section id="promo-del-dia" data-tour="promo-hoy" className="mt-8">
      <div className="flex items-center gap-4">
        <span className="sitio-icono shrink-0">
          <Flame aria-hidden />
        </span>
        <div>
          <h2 className="sitio-h text-2xl">Hoy {oferta} en:</h2>
          <p className="sitio-texto text-sm">
            Llévate {cuantos} y el de menor precio va gratis{canales && ` · ${canales}`}
          </p>
        </div>
      </div>
      <ul className="mt-5 grid gap-3 lg:grid-cols-2 lg:gap-4">
        {products.map((platillo) => (
          <li key={platillo.id}>
            <TarjetaPlatillo product={platillo} onAdd={onAdd} promoBadge={insignias?.get(platillo.id)} />
          </li>
        ))}
      </ul>
    </section>
  )
}
