import { colorTextoSobre, contraste } from '@/core/tema/contraste.ts'
import type { TemaSitio } from '@/core/tema/TemaSitio.ts'
import { esColorHex } from '@/site/documento/fondoSeccion.ts'

const COLORES = [
  ['primario', 'principal'],
  ['secundario', 'secundario'],
  ['acento', 'de acento'],
] as const
const CONTRASTE_DE_TEXTO = 4.5
/** Less than this, a shape is lost in what lies behind it. */
const CONTRASTE_DE_FORMA = 3

/** The contrast as people know it, with two decimals. */
export const razonContraste = (a: string, b: string): number => Math.round(contraste(a, b) * 100) / 100

/** What will be hard to see on a site in these colours, in words for people. */
export function avisosDePaleta(colores: TemaSitio['colores'], modo: string | undefined): readonly string[] {
  const [fondo, nombreFondo] = modo === 'oscuro' ? ['#111111', 'oscuro'] : ['#ffffff', 'claro']
  return COLORES.flatMap(([campo, nombre]) => {
    const color = colores[campo]
    if (!esColorHex(color)) return `El color ${nombre} no es válido (usa #RRGGBB).`
    const avisos: string[] = []
    if (campo === 'primario' && razonContraste(colorTextoSobre(color), color) < CONTRASTE_DE_TEXTO)
      avisos.push('El texto de los botones se leerá con dificultad sobre el color principal.')
    if (campo !== 'secundario' && razonContraste(color, fondo) < CONTRASTE_DE_FORMA)
      avisos.push(`El color ${nombre} casi no se distingue del fondo ${nombreFondo}.`)
    return avisos
  })
}
