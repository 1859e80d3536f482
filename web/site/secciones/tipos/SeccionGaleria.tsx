/*
 * Shows the section's photos in a grid or a mosaic and opens the pressed one in a viewer. The
 * chosen position lives in local state, and VisorFotos gets the same filtered list as the grid, so
 * one index fits both. In the preview a press opens no viewer.
 */
import { useState } from 'react'
import { listaDe, textoDe } from '@/site/documento/camposDeDatos.ts'
import { PROPORCIONES_GALERIA } from '@/site/documento/galeria.ts'
import { resolverImagenSitio } from '@/site/documento/imagenSitio.ts'
import { useContextoSitio } from '@/site/secciones/ContextoSitio.ts'
import { VisorFotos } from '@/site/secciones/galeria/VisorFotos.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { EncabezadoSeccion } from '@/site/secciones/piezas/EncabezadoSeccion.tsx'
import { ImagenSitio } from '@/site/secciones/piezas/ImagenSitio.tsx'
import type { SeccionProps } from '@/site/secciones/SeccionProps.ts'
import { unirClases } from '@/ui/unirClases.ts'

const MAX_FOTOS = 9
/**
 * From this many photos on, the mosaic replaces the even grid.
 */
const FOTOS_DE_UN_MOSAICO = 5

export function SeccionGaleria({ datos }: SeccionProps) {
  const { resolverImagen, preview } = useContextoSitio()
  // The index of the open photo, or null when the viewer is closed. Zero is the first photo, so
  // test against null and not for truthiness.
  const [abierta, setAbierta] = useState<number | null>(null)
  const titulo = textoDe(datos.titulo)
  // Photos that do not resolve are dropped before the cut, so they use up no place: of ten entries
  // with one unresolved, nine still show.
  const fotos = listaDe(datos.imagenes)
    .filter(({ url }) => resolverImagenSitio(url, resolverImagen))
    .slice(0, MAX_FOTOS)
  if (fotos.length === 0) return null
  const enMosaico = fotos.length >= FOTOS_DE_UN_MOSAICO
  // Matters only below five photos: three fill three columns, while one, two or four use the grid
  // of four.
  const columnas = fotos.length === 3 ? 'md:grid-cols-3' : 'md:grid-cols-4'
  return (
    <section className="sitio-seccion">
      <Contenedor>
        <EncabezadoSeccion titulo={titulo} centrado />
        <ul
          className={unirClases(
            titulo && 'mt-10',
            enMosaico ? 'sitio-mosaico' : ['grid grid-cols-2 gap-4', columnas],
          )}
        >
          {fotos.map(({ url, alt }, lugar) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same photo may hang twice.
            <li key={lugar}>
              <button
                type="button"
                aria-label={`Ampliar: ${textoDe(alt) ?? `foto ${lugar + 1}`}`}
                onClick={() => setAbierta(lugar)}
                {...(!preview && { 'data-sitio-permitir': '' })}
                className="sitio-r sitio-zoom block w-full cursor-zoom-in overflow-hidden"
              >
                <ImagenSitio
                  src={url}
                  alt={textoDe(alt) ?? ''}
                  aspecto={enMosaico ? PROPORCIONES_GALERIA[lugar % PROPORCIONES_GALERIA.length] : '1 / 1'}
                  sizes="(min-width: 768px) 33vw, 50vw"
                />
              </button>
            </li>
          ))}
        </ul>
      </Contenedor>
      {abierta !== null && !preview && (
        <VisorFotos fotos={fotos} primera={abierta} onCerrar={() => setAbierta(null)} />
      )}
    </section>
  )
}
