import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'

const ORIGINAL = '/storage/v1/object/public/'
const REDUCIDA = '/storage/v1/render/image/public/'
const ANCHOS = [384, 640, 1024, 1600]

/** Address of a stored picture made small enough for its place; pictures from elsewhere stay as they are. */
export function urlImagenOptimizada(url: string | null | undefined, medida: number, calidad = 72): string {
  if (!url?.includes(ORIGINAL)) return url ?? ''
  return `${urlArchivo(url).replace(ORIGINAL, REDUCIDA)}?width=${medida}&height=${medida}&resize=contain&quality=${calidad}`
}

/** Lets the browser choose how large it wants a stored picture; nothing for pictures from elsewhere. */
export function srcsetOptimizada(url: string): string | undefined {
  if (!url.includes(ORIGINAL)) return undefined
  const reducida = urlArchivo(url).replace(ORIGINAL, REDUCIDA)
  return ANCHOS.map((ancho) => `${reducida}?width=${ancho}&quality=75 ${ancho}w`).join(', ')
}
