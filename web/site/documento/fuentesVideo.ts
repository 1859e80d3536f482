export interface FuentesVideo {
  readonly v1080: string
  readonly v720: string
  readonly poster: string | null
}

const DE_LA_BIBLIOTECA = /^(\/medios\/[0-9a-f-]{36}\/[a-z0-9]{10,40}\/)1080\.mp4$/

/** The files of a video named in a design: one of the media library, or one that is just being chosen. */
export function fuentesVideo(referencia: unknown): FuentesVideo | null {
  if (typeof referencia !== 'string') return null
  const texto = referencia.trim()
  if (texto.startsWith('blob:')) return { v1080: texto, v720: texto, poster: null }
  const carpeta = DE_LA_BIBLIOTECA.exec(texto)?.[1]
  return carpeta ? { v1080: texto, v720: `${carpeta}720.mp4`, poster: `${carpeta}poster.jpg` } : null
}
