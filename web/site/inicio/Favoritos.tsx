/*
 * Shows the dishes that useDestacados gives as cards from which they can be put in the cart. One
 * grid serves two states, grey places while loading and cards afterwards, and a note takes its
 * place when loading has ended without dishes.
 */
import { Link } from 'react-router'
import { useCart } from '@/site/carrito/useCart.ts'
import { TarjetaPlatillo } from '@/site/menu/TarjetaPlatillo.tsx'
import { useDestacados } from '@/site/menu/useDestacados.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { EncabezadoSeccion } from '@/site/secciones/piezas/EncabezadoSeccion.tsx'

/**
 * Says both how many dishes are asked for and how many places are held while they load, so the
 * grid keeps its number of cells when six arrive.
 */
const CUANTOS = 6

/** The dishes that the house recommends, one touch away from the cart. Who orders them how often, the site does not know. */
export function Favoritos() {
  // platillos is an empty list while loading as well as when there are no dishes, so isLoading is
  // needed to tell the two apart; without it the note would flash before the cards.
  const { data: platillos = [], isLoading } = useDestacados(CUANTOS)
  // The same add goes to each card, and the section keeps no cart state of its own.
  const { add } = useCart()
  return (
    <section className="sitio-seccion sitio-banda-alt">
      <Contenedor>
        <div className="mb-10 flex items-end justify-between gap-6">
          <EncabezadoSeccion kicker="Nuestro menú" titulo="Los favoritos de la casa" />
          <Link to="/menu" className="sitio-enlace hidden sm:inline-flex">
            Ver todo
          </Link>
        </div>
        {platillos.length === 0 && !isLoading ? (
          <div className="sitio-r border border-dashed border-current px-6 py-14 text-center">
            <p className="sitio-h sitio-h-tarjeta">Menú en preparación</p>
            <p className="sitio-texto mt-2">Muy pronto verás aquí nuestros platillos.</p>
          </div>
        ) : (
          <ul className="grid gap-4 sm:grid-cols-2 lg:grid-cols-3" aria-busy={isLoading}>
            {isLoading
              ? Array.from({ length: CUANTOS }, (_, lugar) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: empty places have no other name.
                  <li key={lugar} className="sitio-espera sitio-r h-40" />
                ))
              : platillos.map((platillo) => (
                  <li key={platillo.id}>
                    <TarjetaPlatillo product={platillo} onAdd={add} />
                  </li>
                ))}
          </ul>
        )}
      </Contenedor>
    </section>
  )
}
