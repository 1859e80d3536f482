import type { CategoriaIA, PlatilloIA } from '../../_comun/BorradorIA.ts'
import { MONEDA, type Renglon } from './columnas.ts'

/** A price at the end of a line, whatever leads the eye there: "Agua de jamaica ..... $ 28.00", "Ajiaco 25.000", "Caña 2,50 €". */
const CON_PRECIO = new RegExp(
  String.raw`^(.*?\p{L}.*?)[\s.·…_\-–—:]*(?:${MONEDA})?\s*(\d{1,3}(?:[.,]\d{3})+|\d{1,5})([.,]\d{1,2})?\s*(?:${MONEDA}|c\/u)?\.?$`,
  'iu',
)
/** What stands in a name when a line has several prices, as for a small and a large one. */
const OTRO_PRECIO = /\$\s*\d|\d[.,]\d\d\b|\p{L}\s+\d{2,4}\s*[/|,-]?\s*$/u
const SEGURO = 85

/** The dishes that the lines of a menu name. A line without a price opens a category, or tells more of the dish above it. */
export function menuDeRenglones(renglones: readonly Renglon[]): readonly CategoriaIA[] {
  const categorias: { nombre: string; platillos: PlatilloIA[] }[] = []
  let titulo = ''
  for (const { texto, certeza } of renglones) {
    const escrito = texto.replace(/\s+/g, ' ').trim()
    if (!/\p{L}{3}/u.test(escrito)) continue
    const [, nombre, entero, centavos = ''] = CON_PRECIO.exec(escrito) ?? []
    if (!nombre || !entero) {
      const anterior = categorias.at(-1)?.platillos.at(-1)
      if (anterior && !titulo && esDescripcion(escrito)) {
        const descripcion = `${anterior.descripcion} ${escrito}`.trim().slice(0, 500)
        categorias.at(-1)?.platillos.splice(-1, 1, { ...anterior, descripcion })
      } else titulo = escrito
      continue
    }
    if (titulo || categorias.length === 0) {
      categorias.push({ nombre: comoNombre(titulo || 'General').slice(0, 60), platillos: [] })
      titulo = ''
    }
    categorias.at(-1)?.platillos.push({
      nombre: comoNombre(nombre).slice(0, 120),
      descripcion: '',
      precio: Number(entero.replace(/\D/g, '') + centavos.replace(',', '.')),
      precio_texto: `${entero}${centavos}`,
      confianza: OTRO_PRECIO.test(nombre) ? 'baja' : certeza >= SEGURO ? 'alta' : 'media',
      foto: null,
    })
  }
  return categorias
}

/** Titles are short or written in capitals; what explains a dish is longer, in small letters. */
function esDescripcion(texto: string): boolean {
  const letras = texto.replace(/[^\p{L}]/gu, '')
  return (
    letras !== letras.toUpperCase() && (/^\p{Ll}/u.test(texto) || texto.includes(',') || texto.length > 28)
  )
}

function comoNombre(texto: string): string {
  const limpio = texto.replace(/^[^\p{L}\d]+|[^\p{L}\d)]+$/gu, '')
  if (limpio !== limpio.toUpperCase()) return limpio
  return limpio.charAt(0) + limpio.slice(1).toLowerCase()
}
