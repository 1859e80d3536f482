/** The type of a file. Browsers name none for the photos of many phones, and use two names for some types. */
export function tipoArchivo({ type, name }: File): string {
  const tipo = type.toLowerCase()
  if (tipo === 'image/heif' || (!tipo && /\.hei[cf]$/i.test(name))) return 'image/heic'
  if (tipo === 'image/jpg') return 'image/jpeg'
  return tipo || 'application/octet-stream'
}

export const esHeic = (tipo: string | null | undefined): boolean => /hei[cf]/i.test(tipo ?? '')

/** A phone's photo that this browser cannot open. */
export class ErrorHeic extends Error {
  constructor(opciones?: ErrorOptions) {
    super(
      'Este navegador no puede convertir fotos HEIC. Súbela como JPG (en el iPhone: Ajustes → Cámara → Formatos → Más compatible).',
      opciones,
    )
  }
}
