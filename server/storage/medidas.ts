import { enteroEntre } from './cuerpo.ts'
import { peticionInvalida } from './errores.ts'

const ajustes = ['cover', 'contain', 'fill'] as const
type Ajuste = (typeof ajustes)[number]

/** The rendition of a picture that a caller wants. */
export interface Medidas {
  readonly ancho: number | undefined
  readonly alto: number | undefined
  readonly ajuste: Ajuste
  readonly calidad: number
  readonly formatoOriginal: boolean
}

const ladoMaximo = 2500

export function leerMedidas(pedidas: Readonly<Record<string, unknown>>): Medidas {
  const lado = (nombre: string) =>
    pedidas[nombre] === undefined ? undefined : enteroEntre(pedidas[nombre], nombre, 1, ladoMaximo)
  const ajuste = ajustes.find((uno) => uno === (pedidas.resize ?? 'cover'))
  if (!ajuste) throw peticionInvalida(`resize must be one of ${ajustes.join(', ')}`)
  return {
    ancho: lado('width'),
    alto: lado('height'),
    ajuste,
    calidad: enteroEntre(pedidas.quality ?? 80, 'quality', 20, 100),
    formatoOriginal: pedidas.format === 'origin',
  }
}
