/*
 * Reads theme colours from the root element's computed style and turns their triplets into hex.
 * Without a document, or when a value is no plain triplet, the caller's default is used.
 */
import { hslARgb, rgbAHex } from '@/core/tema/color.ts'

/** The colour that the page's theme gives a variable, for drawings that CSS does not reach. */
function colorDeVariable(variable: string, porOmision: string): string {
  if (typeof document === 'undefined') return porOmision
  const valor = getComputedStyle(document.documentElement).getPropertyValue(variable)
  const terna = /^\s*(-?\d*\.?\d+)\s+(\d*\.?\d+)%\s+(\d*\.?\d+)%\s*$/.exec(valor)
  if (!terna) return porOmision
  const [h = 0, s = 0, l = 0] = terna.slice(1).map(Number)
  // The percentages become fractions: `220 65% 58%` is h 220, s 0.65, l 0.58, thus `#4e7dda`.
  return rgbAHex(hslARgb({ h, s: s / 100, l: l / 100 }))
}

export function colorPrimario(): string {
  return colorDeVariable('--primary', '#4f6bdc')
}

export function coloresConfeti(): string[] {
  return [
    colorPrimario(),
    colorDeVariable('--brand', '#7b8fe6'),
    colorDeVariable('--slate', '#374151'),
    '#e0b15a',
    '#ffffff',
  ]
}
