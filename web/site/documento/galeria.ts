/** Aspect ratios that the pictures of a mosaic take in turn. */
export const PROPORCIONES_GALERIA = [
  '4 / 5',
  '1 / 1',
  '3 / 4',
  '4 / 3',
  '1 / 1',
  '4 / 5',
  '3 / 4',
  '4 / 3',
  '1 / 1',
] as const

const PROPORCION_POR_OMISION = 4 / 3

/** The number behind "4 / 5". */
export function proporcionAspecto(aspecto: string): number {
  const [ancho = 0, alto = 0] = aspecto.split('/').map(Number)
  return ancho > 0 && alto > 0 ? ancho / alto : PROPORCION_POR_OMISION
}
