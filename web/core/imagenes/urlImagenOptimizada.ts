import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'

const ORIGINAL = '/storage/v1/object/public/'
const REDUCIDA = '/storage/v1/render/image/public/'

/** Address of a stored picture made small enough for its place; pictures from elsewhere stay as they are. */
export function urlImagenOptimizada(url: string | null | undefined, medida: number, calidad = 72): string {
  if (!url?.includes(ORIGINAL)) return url ?? ''
  return `${urlArchivo(url).replace(ORIGINAL, REDUCIDA)}?width=${medida}&height=${medida}&resize=contain&quality=${calidad}`
}
