/*
 * Offers the background colours for a section as swatches, with another colour of one's own as a
 * further choice.
 */
import { MuestrasColor } from '@/builder/controles/MuestrasColor.tsx'

/**
 * `FondoDeSeccion` also writes this when a colour background is chosen without a colour, so it
 * stays among the swatches to be shown as chosen.
 */
export const FONDO_INICIAL = '#111827'
const COLORES_FONDO = [
  FONDO_INICIAL,
  '#1c1917',
  '#7c2d12',
  '#14532d',
  '#1e3a8a',
  '#f5f0e8',
  '#fde68a',
  '#ffffff',
]

interface MuestrasFondoProps {
  readonly valor: string | undefined
  readonly onCambiar: (color: string) => void
}

export function MuestrasFondo({ valor, onCambiar }: MuestrasFondoProps) {
  return (
    <MuestrasColor
      colores={COLORES_FONDO}
      valor={valor}
      nombre="Fondo"
      otro="Otro color de fondo"
      porOmision={FONDO_INICIAL}
      onElegir={onCambiar}
    />
  )
}
