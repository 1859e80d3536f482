import { hayCentavos, marcaDeImportes } from '@/ui/importe.ts'

/**
 * The number that a typed text begins with, as the country writes it; nothing typed is 0, and `NaN` is no number. "12.500" is
 * twelve thousand in Santiago, where nobody writes cents. "1,500" kg in Mexico may mean a kilo and a half: it is none.
 */
export const leerNumero = (texto: string): number => leer(texto, marcaDeImportes())

/**
 * What a unit of something costs. It may have more decimals than people pay with; but where no cents go round, three digits
 * after either mark are thousands: nobody there pays "12,500" as twelve and a half.
 */
export const leerCosto = (texto: string): number => leer(texto, hayCentavos() ? marcaDeImportes() : null)

/** One mark before three digits: thousands in one country, thousandths in the next. */
const UN_SOLO_GRUPO = /^[1-9]\d{0,2}[.,]\d{3}$/

function leer(texto: string, decimal: '.' | ',' | null): number {
  // Costa Rica writes its thousands apart: "12 500".
  const junto = texto.replace(/(?<=\d)\s(?=\d{3}(?!\d))/g, '')
  const [, signo = '', cifras = '', resto = ''] = /^\s*([-+]?)([\d.,]*)(.*)$/s.exec(junto) ?? []
  if (cifras === '') return signo + resto.trim() === '' ? 0 : Number.NaN
  const marca = decimalDe(cifras, decimal)
  const [enteros = '', decimales = '', ...demas] = marca ? cifras.split(marca) : [cifras]
  if (marca === null && hayCentavos() && UN_SOLO_GRUPO.test(cifras)) return Number.NaN
  const bienEscrito = demas.length === 0 && /^(\d*|\d{1,3}([.,]\d{3})(\2|[.,]\d{3})*)$/.test(enteros)
  if (!bienEscrito || !/^\d*$/.test(decimales) || !/\d/.test(cifras)) return Number.NaN
  return Number(`${signo}${enteros.replace(/\D/g, '') || '0'}.${decimales || '0'}`)
}

/** Which mark parts whole from fraction in what was typed. */
function decimalDe(cifras: string, decimal: '.' | ',' | null): '.' | ',' | null {
  const marcas = cifras.replace(/\d/g, '')
  const ultima = marcas.at(-1) === ',' ? ',' : '.'
  if (marcas === '' || (marcas.length > 1 && marcas.replaceAll(ultima, '') === '')) return null
  if (marcas.length > 1 || ultima === decimal) return ultima
  return UN_SOLO_GRUPO.test(cifras) ? null : ultima
}

/** Whether each text says a number or nothing: only then may anything be sent. */
export function sonNumeros(...textos: readonly string[]): boolean {
  return textos.every((texto) => !Number.isNaN(leerNumero(texto)))
}

/** A number as a field holds it, so that `leerNumero` and `leerCosto` read the same one again. */
export function escribirNumero(numero: number): string {
  const texto = String(numero).replace('.', marcaDeImportes())
  // Where no cents go round, three decimals of a cost would be taken for thousands.
  return !hayCentavos() && UN_SOLO_GRUPO.test(texto) ? `${texto}0` : texto
}

export const comoVanLosDecimales = () =>
  `los decimales van con ${marcaDeImportes() === '.' ? 'punto' : 'coma'}`

export const revisaLasCantidades = () =>
  `Revisa las cantidades: ${comoVanLosDecimales()}, por ejemplo ${escribirNumero(1.5)}`
