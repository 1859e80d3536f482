import { Flame } from 'lucide-react'
import { TarjetaPlatillo } from '@/site/menu/TarjetaPlatillo.tsx'
import type { RegaloDeHoy } from '@/site/promociones/regalosDeHoy.ts'
import { canalesEnPalabras, horasDePromocion, ofertaDePromocion } from '@/site/promociones/textosPromocion.ts'

interface BloquePromoDelDiaProps {
  readonly promo: RegaloDeHoy
  readonly onAdd: unknown
  readonly insignias: ReadonlyMap<string, string>
}

export function BloquePromoDelDia({ promo, onAdd, insignias }: BloquePromoDelDiaProps) {
  const { name, cuantos, canales, enLinea, products, valid_from_time, valid_until_time } = promo
  const horas = horasDePromocion(valid_from_time, valid_until_time)?.toLowerCase()
  return (
    <section id="promo-del-dia" {...(enLinea && { 'data-tour': 'promo-hoy' })} className="mt-8">
      <div className="flex items-center gap-4">
        <span className="sitio-icono shrink-0">
          <Flame aria-hidden />
        </span>
        <div>
          <h2 className="sitio-h text-2xl">Hoy {ofertaDePromocion(name) ?? name} en:</h2>
          <p className="sitio-texto text-sm">
            Llévate {cuantos} y el de menor precio va gratis · {horas && `${horas} · `}
            {canalesEnPalabras(canales)}
            {/* An order from the site gets the one that takes most off, whatever stands on its other dishes. */}
            {new Set(insignias.values()).size > 1 && ' · no acumulable con otras ofertas'}
          </p>
        </div>
      </div>
      <ul className="mt-5 grid gap-3 lg:grid-cols-2 lg:gap-4">
        {products.map((platillo) => (
          <li key={platillo.id}>
            <TarjetaPlatillo product={platillo} onAdd={onAdd} promoBadge={insignias.get(platillo.id)} />
          </li>
        ))}
      </ul>
    </section>
  )
}
