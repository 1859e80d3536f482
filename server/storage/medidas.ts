import { enteroEntre } from './cuerpo.ts'
import { peticionInvalida } from './errores.ts'

const ajustes = ['cover', 'contain', 'fill'] as const
type Ajuste = (typeof ajustes)[number]

// Whoever could choose every number would have the same picture made thousands of times. The steps hold the sizes
// that the client's pages ask for.
const lados = [64, 160, 256, 384, 640, 1024, 1600, 2500]
const calidades = [50, 72, 80, 100]

/** The rendition of a picture that a caller gets: the next step up from what was asked for. */
export interface Medidas {
  readonly ancho: number | undefined
  readonly alto: number | undefined
  readonly ajuste: Ajuste
  readonly calidad: number
  readonly formatoOriginal: boolean
}

export function leerMedidas(pedidas: Readonly<Record<string, unknown>>): Medidas {
  const lado = (nombre: string) =>
    pedidas[nombre] === undefined ? undefined : escalon(pedidas[nombre], nombre, 1, lados)
  const ajuste = ajustes.find((uno) => uno === (pedidas.resize ?? 'cover'))
  if (!ajuste) throw peticionInvalida(`resize must be one of ${ajustes.join(', ')}`)
  return {
    ancho: lado('width'),
    alto: lado('height'),
    ajuste,
    calidad: escalon(pedidas.quality ?? 80, 'quality', 20, calidades),
    formatoOriginal: pedidas.format === 'origin',
  }
}

function escalon(pedido: unknown, nombre: string, minimo: number, escalones: readonly number[]): number {
  const maximo = Math.max(...escalones)
  const numero = enteroEntre(pedido, nombre, minimo, maximo)
  return escalones.find((uno) => uno >= numero) ?? maximo
}
