import type { FotoGaleria } from '@/builder/fotos/fotosDeGaleria.ts'
import { Entrada } from '@/ui/Entrada.tsx'

interface DescripcionesDeFotosProps {
  readonly fotos: readonly FotoGaleria[]
  readonly placeholder: (n: number) => string
  readonly onCambiar: (lugar: number, alt: string) => void
}

/** What each photo of a gallery shows, in the gallery's order. */
export function DescripcionesDeFotos({ fotos, placeholder, onCambiar }: DescripcionesDeFotosProps) {
  return fotos.map(({ alt }, lugar) => (
    <Entrada
      // biome-ignore lint/suspicious/noArrayIndexKey: one photo may be there twice, and all that a field holds is given
      key={lugar}
      aria-label={`Descripción de la foto ${lugar + 1}`}
      placeholder={placeholder(lugar + 1)}
      maxLength={140}
      value={alt}
      onChange={({ target }) => onCambiar(lugar, target.value)}
    />
  ))
}
