/*
 * Draws a few cards, each with an icon, a name and an optional text. The stored items are reduced
 * to the named ones, glifoDe turns each icon's name into a component, and the cards are laid out
 * by how many remain.
 */
import { listaDe, textoDe } from '@/site/documento/camposDeDatos.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { EncabezadoSeccion } from '@/site/secciones/piezas/EncabezadoSeccion.tsx'
import { glifoDe } from '@/site/secciones/piezas/iconosSeccion.ts'
import type { SeccionProps } from '@/site/secciones/SeccionProps.ts'
import { unirClases } from '@/ui/unirClases.ts'

const MAX_PROPUESTAS = 4

/** What the restaurant is proud of, in a few cards. */
export function SeccionPropuesta({ datos }: SeccionProps) {
  const titulo = textoDe(datos.titulo)
  // Drops unnamed items and reshapes the rest in one pass. The cut comes last, so an unnamed item
  // costs no place: of five items with the second unnamed, the other four show.
  const propuestas = listaDe(datos.items)
    .flatMap((item) => {
      const nombre = textoDe(item.titulo)
      return nombre ? [{ nombre, texto: textoDe(item.texto), Glifo: glifoDe(item.icono) }] : []
    })
    .slice(0, MAX_PROPUESTAS)
  if (propuestas.length === 0) return null
  // Card names move up to h2 when there is no section title to stand under. The capital letter
  // matters: JSX reads a lowercase name as a literal HTML tag, not as this variable.
  const Nombre = titulo ? 'h3' : 'h2'
  return (
    <section className="sitio-seccion">
      <Contenedor>
        <EncabezadoSeccion titulo={titulo} centrado />
        <ul
          className={unirClases(
            'grid gap-5 sm:grid-cols-2',
            propuestas.length === 3 ? 'lg:grid-cols-3' : 'lg:grid-cols-4',
            titulo && 'mt-12',
          )}
        >
          {propuestas.map(({ nombre, texto, Glifo }, lugar) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: while somebody writes them, two may read the same.
            <li key={lugar} className="sitio-tarjeta p-6 sm:p-7">
              <span className="sitio-icono">
                <Glifo className="size-6" strokeWidth={1.75} aria-hidden />
              </span>
              <Nombre className="sitio-h sitio-h-tarjeta mt-5">{nombre}</Nombre>
              {texto && <p className="sitio-texto mt-2 text-pretty">{texto}</p>}
            </li>
          ))}
        </ul>
      </Contenedor>
    </section>
  )
}
