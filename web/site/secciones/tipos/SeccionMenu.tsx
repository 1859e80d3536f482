/*
 * Shows a shortened menu with one category open at a time. SeccionMenu loads the menu, decides
 * between placeholder, notice and content, and hands the first categories to Carta. Carta keeps
 * the chosen category in its own state and lists its first dishes, followed by a button to the
 * whole menu.
 */
import { useId, useState } from 'react'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import type { CategoriaPublica } from '@/site/menu/MenuPublico.ts'
import { RenglonDeCarta } from '@/site/menu/RenglonDeCarta.tsx'
import { useMenuPublico } from '@/site/menu/useMenuPublico.ts'
import { useContextoSitio } from '@/site/secciones/ContextoSitio.ts'
import { AvisoVistaPrevia } from '@/site/secciones/piezas/AvisoVistaPrevia.tsx'
import { BotonCta } from '@/site/secciones/piezas/BotonCta.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { EncabezadoSeccion } from '@/site/secciones/piezas/EncabezadoSeccion.tsx'
import type { SeccionProps } from '@/site/secciones/SeccionProps.ts'
import { unaParada } from '@/ui/unaParada.ts'

/**
 * Categories past the sixth get no tab here.
 */
const MAX_CATEGORIAS_MENU = 6
/**
 * Counted for the open category, not for the section as a whole.
 */
const MAX_PLATILLOS_CATEGORIA = 6

/** A taste of the menu; the whole of it is one press away. */
export function SeccionMenu({ datos }: SeccionProps) {
  const { data: menu = [], isLoading } = useMenuPublico()
  const { preview } = useContextoSitio()
  // While loading the section stays to show its placeholder. Once loading is over, an empty menu
  // leaves only the editor's preview with something to see.
  if (menu.length === 0 && !isLoading && !preview) return null
  return (
    <section className="sitio-seccion">
      <Contenedor>
        <EncabezadoSeccion
          titulo={textoDe(datos.titulo) ?? 'Nuestro menú'}
          subtitulo={textoDe(datos.subtitulo)}
          centrado
        />
        <div className="mt-10">
          {isLoading && <div className="sitio-espera sitio-r h-96" aria-busy />}
          {menu.length > 0 && <Carta categorias={menu.slice(0, MAX_CATEGORIAS_MENU)} />}
          {menu.length === 0 && !isLoading && (
            <AvisoVistaPrevia>Aquí aparecerán las categorías y platillos de tu menú.</AvisoVistaPrevia>
          )}
        </div>
      </Contenedor>
    </section>
  )
}

/**
 * Draws tabs only for two or more categories. The panel takes its tabpanel role and its label
 * under the same condition, since with a single category there is no tab for the label to point
 * at.
 */
function Carta({ categorias }: { readonly categorias: readonly CategoriaPublica[] }) {
  // Holds the id and not the category itself, so a reloaded menu is looked up afresh.
  const [elegida, setElegida] = useState<string>()
  // Keeps the ids unique if the section appears twice on a page. Each tab's id is this value, a
  // hyphen and the category's id; the panel's aria-labelledby builds the same string, so change
  // both together.
  const panel = useId()
  // With categories a, b and c, nothing chosen opens a, and pressing b opens b. If a later menu no
  // longer has b, a opens again. Only an empty list gives undefined, and SeccionMenu does not draw
  // Carta for one.
  const abierta = categorias.find(({ id }) => id === elegida) ?? categorias[0]
  return (
    <>
      {categorias.length > 1 && (
        <div role="tablist" aria-label="Categorías del menú" ref={unaParada} className="sitio-chips">
          {categorias.map(({ id, name }) => (
            <button
              key={id}
              type="button"
              role="tab"
              id={`${panel}-${id}`}
              aria-selected={id === abierta?.id}
              aria-controls={panel}
              onClick={() => setElegida(id)}
              data-sitio-permitir
              className="sitio-chip"
            >
              {name}
            </button>
          ))}
        </div>
      )}
      <div
        id={panel}
        {...(categorias.length > 1 && { role: 'tabpanel', 'aria-labelledby': `${panel}-${abierta?.id}` })}
      >
        <ul className="grid gap-x-12 sm:grid-cols-2">
          {abierta?.products.slice(0, MAX_PLATILLOS_CATEGORIA).map((platillo) => (
            <li key={platillo.id}>
              <RenglonDeCarta platillo={platillo} />
            </li>
          ))}
        </ul>
      </div>
      <div className="mt-8 text-center">
        <BotonCta cta="menu" texto="Ver el menú completo" variante="contorno" />
      </div>
    </>
  )
}
