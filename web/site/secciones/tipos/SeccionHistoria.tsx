/*
 * Tells the restaurant's story as a heading and paragraphs, with the first paragraph set larger.
 * When the picture resolves, it stands beside the text in two columns; otherwise the text sits
 * alone in a narrow container.
 */
import { nombreEmpresa } from '@/core/empresa/empresaActual.ts'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { parrafos } from '@/site/documento/parrafos.ts'
import { useImagenSitio } from '@/site/secciones/ContextoSitio.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { EncabezadoSeccion } from '@/site/secciones/piezas/EncabezadoSeccion.tsx'
import { ImagenSitio } from '@/site/secciones/piezas/ImagenSitio.tsx'
import { Parrafos } from '@/site/secciones/piezas/Parrafos.tsx'
import type { SeccionProps } from '@/site/secciones/SeccionProps.ts'

export function SeccionHistoria({ datos }: SeccionProps) {
  const titulo = textoDe(datos.titulo)
  const lineas = parrafos(datos.texto)
  // This hook has to stay above the early return, because React needs the same hooks in the same
  // order on each render.
  const hayImagen = useImagenSitio(datos.imagen_url) !== null
  // Either part is enough: with a title alone, Parrafos draws nothing for the empty list.
  if (!titulo && lineas.length === 0) return null
  // Built once and placed in whichever branch is drawn, so the text is the same with and without a
  // picture.
  const historia = (
    <div>
      <EncabezadoSeccion kicker="Nuestra historia" titulo={titulo} />
      <Parrafos lineas={lineas} destacaPrimero className="mt-6" />
    </div>
  )
  return (
    <section className="sitio-seccion">
      {hayImagen ? (
        <Contenedor className="grid items-center gap-10 md:grid-cols-2 lg:gap-20">
          <div className="sitio-contorno">
            <ImagenSitio
              src={datos.imagen_url}
              alt={[nombreEmpresa('Nuestro restaurante'), titulo].filter(Boolean).join(': ')}
              aspecto="4 / 5"
              sizes="(min-width: 768px) 46vw, 100vw"
              className="sitio-r-lg"
            />
          </div>
          {historia}
        </Contenedor>
      ) : (
        <Contenedor angosto>{historia}</Contenedor>
      )}
    </section>
  )
}
