/*
 * Shows combos and promotions as cards in one grid, combos first. A single hook brings both lists,
 * and from its state follow the placeholders, the failure notice, the message that there is
 * nothing, or the cards. Both kinds are brought into the same card shape: a name, a badge, a
 * description and a row of small facts. Only a combo also leads on to a page of its own, through
 * the link it passes as children.
 */
import { ArrowRight, CalendarDays, Clock, type LucideIcon, ShoppingBag, Sparkles, Tag } from 'lucide-react'
import { type ReactNode, useEffect } from 'react'
import { Link } from 'react-router'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { ItemEscalonado, RevelarEscalonado } from '@/core/movimiento/RevelarEscalonado.tsx'
import { textoDias } from '@/menu/promociones/Promocion.ts'
import { rutaProducto } from '@/site/enlacesSitio.ts'
import { LecturaFallida } from '@/site/marco/LecturaFallida.tsx'
import { modosDePedir } from '@/site/pedidos/comoSePide.ts'
import { lanzarConfeti } from '@/site/promociones/lanzarConfeti.ts'
import { canalesDeOferta } from '@/site/promociones/regalosDeHoy.ts'
import { dondeAplica, horasDePromocion, ofertaDePromocion } from '@/site/promociones/textosPromocion.ts'
import { usePromociones } from '@/site/promociones/usePromociones.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { seoDePagina } from '@/site/seo/seoDePagina.ts'
import { useSeo } from '@/site/seo/useSeo.ts'

/** What the restaurant offers for less, and when. */
export default function Promociones() {
  useSeo(seoDePagina('/promociones'))
  // The cards wait only for the loading to end, so whatever the lists hold beside a failure is
  // still drawn under its notice. The empty message also asks that nothing failed; otherwise a
  // broken reading would be told as a restaurant without promotions.
  const { promociones, combos, cargando, reintentar } = usePromociones()
  // Both lists count together: no promotions and one combo is 0 + 1, which is enough to keep the
  // empty message away.
  const hay = promociones.length + combos.length > 0
  // Depends on whether there is anything, not on how much: going from none to two launches the
  // confetti, going from two to three does not. What lanzarConfeti returns is handed on to React,
  // which runs it as cleanup if it is a function.
  useEffect(() => (hay ? lanzarConfeti() : undefined), [hay])
  return (
    <div className="sitio min-h-dvh">
      <header className="sitio-promocion px-5 py-12 text-center sm:py-16">
        <p className="inline-flex items-center gap-2 rounded-full border border-current px-3.5 py-1.5 text-sm font-semibold">
          <Sparkles aria-hidden className="size-4" />
          Ofertas vigentes
        </p>
        <h1 className="sitio-h sitio-h-seccion mt-5">Promociones</h1>
        <p className="sitio-texto mt-3 text-lg text-pretty">Más antojo, mejor precio. Ven a compartir.</p>
      </header>
      <Contenedor className="py-10 sm:py-14">
        {cargando && (
          <div aria-busy className={REJILLA}>
            <div className="sitio-espera sitio-r h-56" />
            <div className="sitio-espera sitio-r h-56" />
          </div>
        )}
        {reintentar && (
          <LecturaFallida titulo="No pudimos cargar las promociones" onReintentar={reintentar} />
        )}
        {!cargando && !reintentar && !hay && (
          <div className="py-12 text-center">
            <Tag aria-hidden className="mx-auto size-12 text-enfasis" />
            <h2 className="sitio-h mt-5 text-2xl">Sin promociones por ahora</h2>
            <p className="sitio-texto mt-2">Vuelve pronto — siempre tenemos algo nuevo.</p>
          </div>
        )}
        {!cargando && (
          <RevelarEscalonado className={REJILLA}>
            {combos.map((combo) => (
              <Oferta
                key={combo.id}
                nombre={combo.name}
                insignia={formatearMoneda(combo.price, 'corto')}
                descripcion={combo.description}
                datos={[
                  [CalendarDays, 'Todos los días'],
                  [
                    ShoppingBag,
                    combo.etiqueta ||
                      (seOfrece('domicilio') ? 'Recoger o a domicilio' : 'En sucursal y para recoger'),
                  ],
                ]}
              >
                <Link to={rutaProducto(combo)} className="sitio-enlace gap-2">
                  {modosDePedir() ? 'Pedir' : 'Ver'} combo
                  <ArrowRight aria-hidden className="size-4" />
                </Link>
              </Oferta>
            ))}
            {promociones.map((promo) => (
              <Oferta
                key={promo.id}
                nombre={promo.name}
                insignia={ofertaDePromocion(promo.name)}
                descripcion={promo.description}
                datos={[
                  [CalendarDays, textoDias(promo.valid_days)],
                  [Clock, horasDePromocion(promo.valid_from_time, promo.valid_until_time)],
                  [ShoppingBag, dondeAplica(canalesDeOferta(promo))],
                ]}
              />
            ))}
          </RevelarEscalonado>
        )}
        <p className="mt-10 text-center text-sm text-pretty text-muted-foreground">
          Cada promoción indica dónde aplica (
          {seOfrece('domicilio') ? 'en sucursal, al recoger o a domicilio' : 'en sucursal o al recoger'}).
          Sujetas a disponibilidad. No acumulables con otras ofertas.
        </p>
      </Contenedor>
    </div>
  )
}

/**
 * Shared by the placeholders and the cards, so that the cards come in the same columns and gaps in
 * which the grey blocks stood. It may be declared below the component because it is read only when
 * that is drawn, after the whole module has run.
 */
const REJILLA = 'grid gap-4 md:grid-cols-2 md:gap-6'

interface OfertaProps {
  readonly nombre: string
  /**
   * A combo puts its short price here, a promotion what ofertaDePromocion makes of its name; null
   * leaves the badge out.
   */
  readonly insignia: string | null
  readonly descripcion: string | null
  /**
   * Drawn in the order given. A null text drops its icon too, so callers can pass a fact that may
   * be missing without filtering first.
   */
  readonly datos: readonly (readonly [icono: LucideIcon, texto: string | null])[]
  /**
   * Comes last in the card, below the facts; promotions pass nothing.
   */
  readonly children?: ReactNode
}

/**
 * Each fact's text is also its key, so two facts of one card must not read the same. The icon is
 * unpacked under a capital name because JSX takes a lower-case tag for an HTML element. The
 * automatic margin above the list pushes the facts to the lower edge when a card is stretched
 * beyond its content by a longer neighbour.
 */
function Oferta({ nombre, insignia, descripcion, datos, children }: OfertaProps) {
  return (
    <ItemEscalonado className="sitio-tarjeta flex flex-col items-start gap-3 p-5 sm:p-6">
      <div className="flex w-full items-start justify-between gap-4">
        <h2 className="sitio-h text-xl wrap-anywhere">{nombre}</h2>
        {insignia && (
          <span className="shrink-0 rounded-full sitio-lleno px-3.5 py-1 text-lg font-bold tabular-nums">
            {insignia}
          </span>
        )}
      </div>
      {descripcion && <p className="sitio-texto">{descripcion}</p>}
      <ul className="mt-auto flex flex-wrap gap-2 pt-2 text-sm">
        {datos.map(
          ([Icono, texto]) =>
            texto && (
              <li key={texto} className="inline-flex items-center gap-1.5 rounded-full border px-3 py-1">
                <Icono aria-hidden className="size-3.5 shrink-0" />
                {texto}
              </li>
            ),
        )}
      </ul>
      {children}
    </ItemEscalonado>
  )
}
