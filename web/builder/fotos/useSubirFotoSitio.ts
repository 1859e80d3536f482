import { subirFotoSitio } from '@/builder/fotos/fotosSitio.ts'
import { useSubidaEnCurso } from '@/builder/subidas/useSubidaEnCurso.ts'
import { useSubirImagen } from '@/core/imagenes/useSubirImagen.ts'

/** The photos that a file chooser offers. */
export const FOTOS_ACEPTADAS = 'image/jpeg,image/png,image/webp,image/heic,image/heif,.heic,.heif'
const LIMITE_FOTO = 25 * 1024 * 1024

/** Stores a photo as soon as it is chosen, and hands over its address, which may be long after. `lugar` names the field. */
export function useSubirFotoSitio(companyId: string, alSubir: (url: string) => void, lugar?: string) {
  const [enCurso, ponerEnCurso] = useSubidaEnCurso<true>(lugar)
  const { elegir } = useSubirImagen({
    subir: (archivo) => {
      if (archivo.size > LIMITE_FOTO) throw new Error('La foto pesa más de 25 MB.')
      return subirFotoSitio(companyId, archivo)
    },
    alSubir,
    exito: 'Foto optimizada y lista.',
    fallo: 'No se pudo subir la foto.',
  })
  async function subir(archivo: File): Promise<void> {
    ponerEnCurso(true)
    await elegir(archivo)
    ponerEnCurso(null)
  }
  return { subiendo: enCurso !== null, subir: (archivo: File) => void subir(archivo) }
}
