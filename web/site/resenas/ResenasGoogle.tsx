import { useContextoSitio } from '@/site/secciones/ContextoSitio.ts'
import { AvisoVistaPrevia } from '@/site/secciones/piezas/AvisoVistaPrevia.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { EncabezadoSeccion } from '@/site/secciones/piezas/EncabezadoSeccion.tsx'

/** What guests say on Google. No reviews are read yet, so that only the editor sees where they will stand. */
export function ResenasGoogle({
  titulo = 'Lo que dicen nuestros clientes',
}: {
  readonly titulo?: string | undefined
}) {
  if (!useContextoSitio().preview) return null
  return (
    <Contenedor className="grid gap-8">
      <EncabezadoSeccion kicker="Reseñas" titulo={titulo} centrado />
      <AvisoVistaPrevia>Aquí aparecerán tus reseñas de Google.</AvisoVistaPrevia>
    </Contenedor>
  )
}
