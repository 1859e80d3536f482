import type { EdicionTextos } from '@/builder/textos/useTextosSitio.ts'
import { CampoImagen } from '@/core/imagenes/CampoImagen.tsx'
import { useSubirImagen } from '@/core/imagenes/useSubirImagen.ts'
import { subirImagenMarca } from '@/core/marca/subirImagenMarca.ts'

interface ImagenParaCompartirProps {
  readonly empresa: string
  readonly edicion: EdicionTextos
}

/** The picture that goes along with a link to the site. It is stored at once, and used once the texts are saved. */
export function ImagenParaCompartir({ empresa, edicion }: ImagenParaCompartirProps) {
  const poner = (url: string) => edicion.ponerCampo('seo', 'og_image_url', url || undefined)
  const { subiendo, elegir } = useSubirImagen({
    subir: (archivo) => subirImagenMarca(empresa, 'og', archivo),
    alSubir: poner,
  })
  return (
    <CampoImagen
      etiqueta="Imagen para compartir (1200×630)"
      subir="Subir imagen"
      quitar="Quitar"
      ayuda="Si falta se usa el logo."
      valor={edicion.textos.seo?.og_image_url || null}
      accept="image/png,image/jpeg,image/webp"
      ocupado={subiendo && 'Subiendo…'}
      onElegir={(archivo) => void elegir(archivo)}
      onQuitar={() => poner('')}
      ancha
      className="max-w-sm"
    />
  )
}
