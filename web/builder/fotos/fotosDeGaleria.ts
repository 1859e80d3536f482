import { listaDe } from '@/site/documento/camposDeDatos.ts'

export interface FotoGaleria {
  readonly url: string
  /** What can be seen in it. */
  readonly alt: string
}

export const MIN_FOTOS = 3
export const MAX_FOTOS = 9

/** The photos of a gallery as a design holds them. */
export function fotosDeGaleria(valor: unknown): readonly FotoGaleria[] {
  return listaDe(valor).map(({ url, alt }) => ({
    url: typeof url === 'string' ? url : '',
    alt: typeof alt === 'string' ? alt : '',
  }))
}

/** As many of these as still fit, without a description yet. */
export function agregarFotos(fotos: readonly FotoGaleria[], urls: readonly string[]): readonly FotoGaleria[] {
  return [...fotos, ...urls.map((url) => ({ url, alt: '' }))].slice(0, MAX_FOTOS)
}
