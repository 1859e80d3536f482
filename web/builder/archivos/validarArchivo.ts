export const TIPOS_FOTO: readonly string[] = [
  'image/jpeg',
  'image/png',
  'image/webp',
  'image/heic',
  'image/heif',
]
export const MIME_PDF = 'application/pdf'
export const PESO_MAXIMO_SUBIDA = 20 * 1024 * 1024

/** How many files can be handed to whoever designs a site from them. */
export const LIMITE_ARCHIVOS = { logo: 1, foto: 20, menu: 10 } as const
/** How many of them are looked at, logo and menu included. */
export const MAX_IMAGENES_IA = 20

/** Why a file is not taken, in words for people; null when it is. */
export function validarArchivo({ type, name, size }: File, conPdf = false): string | null {
  const tipo = type.toLowerCase().replace(/^image\/jpg$/, 'image/jpeg')
  // Many phones name no type for their own photos.
  const esFoto = TIPOS_FOTO.includes(tipo) || /\.hei[cf]$/i.test(name)
  if (!esFoto && !(conPdf && tipo === MIME_PDF))
    return conPdf ? 'Usa fotos (JPG, PNG, WEBP, HEIC) o PDF.' : 'Usa fotos JPG, PNG, WEBP o HEIC.'
  if (size > PESO_MAXIMO_SUBIDA) return 'Pesa más de 20 MB.'
  return size === 0 ? 'El archivo está vacío.' : null
}
