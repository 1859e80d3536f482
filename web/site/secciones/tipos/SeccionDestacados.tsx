import { Link } from 'react-router'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { destacados } from '@/site/menu/MenuPublico.ts'
import { TarjetaConFoto } from '@/site/menu/TarjetaConFoto.tsx'
import { useMenuPublico } from '@/site/menu/useMenuPublico.ts'
import { useContextoSitio } from '@/site/secciones/ContextoSitio.ts'
import { AvisoVistaPrevia } from '@/site/secciones/piezas/AvisoVistaPrevia.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { EncabezadoSeccion } from '@/site/secciones/piezas/EncabezadoSeccion.tsx'
import type { SeccionProps } from '@/site/secciones/SeccionProps.ts'

const CUANTOS = 6

/** The dishes that the house recommends. */
export function SeccionDestacados({ datos }: SeccionProps) {
  const { data: menu = [], isLoading } = useMenuPublico()
  const { preview } = useContextoSitio()
  const platillos = destacados(menu, CUANTOS)
  if (platillos.length === 0 && !isLoading && !preview) return null
  return (
    <section className="sitio-seccion sitio-banda-alt">
      <Contenedor>
        <div className="mb-10 flex flex-wrap items-end justify-between gap-x-10 gap-y-5">
          <EncabezadoSeccion
            titulo={textoDe(datos.titulo) ?? 'Los favoritos de la casa'}
            subtitulo={textoDe(datos.subtitulo)}
          />
          <Link to="/menu" className="sitio-enlace">
            Ver el menú completo
          </Link>
        </div>
        {platillos.length === 0 && !isLoading ? (
          <AvisoVistaPrevia>
            Aquí aparecerán tus platillos destacados (márcalos con ⭐ en el menú).
          </AvisoVistaPrevia>
        ) : (
          <ul
            className="grid grid-cols-2 gap-x-4 gap-y-8 sm:gap-x-6 lg:grid-cols-3 lg:gap-y-10"
            aria-busy={isLoading}
          >
            {isLoading
              ? Array.from({ length: CUANTOS }, (_, lugar) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: empty places have no other name.
                  <li key={lugar} className="pb-32 lg:pb-22">
                    <div className="sitio-espera sitio-r aspect-square" />
                  </li>
                ))
              : platillos.map((platillo) => (
                  <li key={platillo.id}>
                    <TarjetaConFoto platillo={platillo} />
                  </li>
                ))}
          </ul>
        )}
      </Contenedor>
    </section>
  )
}
