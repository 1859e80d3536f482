/*
 * Lists the recommended dishes as cards under a heading and a link to the whole menu. The dishes
 * come from useDestacados, and the cart's add function goes to each card, so a dish can be ordered
 * from here. The body takes one of three forms: placeholders while loading, the cards, or a notice
 * for the editor.
 */
import { Link } from 'react-router'
import { useCart } from '@/site/carrito/useCart.ts'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { TarjetaPlatillo } from '@/site/menu/TarjetaPlatillo.tsx'
import { useDestacados } from '@/site/menu/useDestacados.ts'
import { useContextoSitio } from '@/site/secciones/ContextoSitio.ts'
import { AvisoVistaPrevia } from '@/site/secciones/piezas/AvisoVistaPrevia.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { EncabezadoSeccion } from '@/site/secciones/piezas/EncabezadoSeccion.tsx'
import type { SeccionProps } from '@/site/secciones/SeccionProps.ts'

/**
 * The number of dishes asked for, passed straight to useDestacados.
 */
const CUANTOS = 6
/**
 * Placeholder rows shown while loading; it does not limit the dishes.
 */
const RENGLONES_EN_ESPERA = 4

/** The dishes that the house recommends. */
export function SeccionDestacados({ datos }: SeccionProps) {
  // The empty default lets the code below read length before there is any data.
  const { data: platillos = [], isLoading } = useDestacados(CUANTOS)
  const { add } = useCart()
  const { preview } = useContextoSitio()
  // An empty list hides the section from visitors. The loading check keeps the placeholders from
  // being skipped, since the list is empty then too, and the preview check is what lets the last
  // branch below, the notice, be reached.
  if (platillos.length === 0 && !isLoading && !preview) return null
  return (
    <section className="sitio-seccion sitio-banda-alt">
      <Contenedor>
        <div className="mb-8 flex flex-wrap items-end justify-between gap-x-10 gap-y-3">
          <EncabezadoSeccion
            titulo={textoDe(datos.titulo) ?? 'Los favoritos de la casa'}
            subtitulo={textoDe(datos.subtitulo)}
          />
          <Link to="/menu" className="sitio-enlace">
            Ver el menú completo
          </Link>
        </div>
        {isLoading ? (
          <div role="status" aria-busy aria-label="Cargando platillos" className="sitio-renglones">
            {Array.from({ length: RENGLONES_EN_ESPERA }, (_, lugar) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: empty places have no other name.
              <div key={lugar} className="py-4">
                <div className="sitio-espera sitio-r h-32" />
              </div>
            ))}
          </div>
        ) : platillos.length > 0 ? (
          <ul className="sitio-renglones">
            {platillos.map((platillo) => (
              <li key={platillo.id}>
                <TarjetaPlatillo product={platillo} onAdd={add} />
              </li>
            ))}
          </ul>
        ) : (
          <AvisoVistaPrevia>
            Aquí aparecerán tus platillos destacados (márcalos con ⭐ en el menú).
          </AvisoVistaPrevia>
        )}
      </Contenedor>
    </section>
  )
}
