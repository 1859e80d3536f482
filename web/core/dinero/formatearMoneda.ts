import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { localeEmpresa, monedaEmpresa } from '@/core/empresa/empresaActual.ts'
import { hayCentavos } from '@/ui/importe.ts'
import { dineroDe } from '../../../supabase/functions/_comun/paises.ts'

interface OpcionesMoneda {
  readonly decimals?: number
  readonly symbol?: boolean
}

/** Where an amount stands, if that changes how it is written. */
type LugarDeImporte =
  /** Where room is short: "$38", and "$38.50" where there are cents. */
  | 'corto'
  /** Among others that it is compared with, or as their sum: whole, unless a few cents buy something. */
  | 'lista'
  /** In the books: with the cents that a bill has also where nobody pays with them. */
  | 'libros'

const formatos = new Map<string, Intl.NumberFormat>()

/** Kept, because making a formatter takes far longer than using it and a menu shows hundreds of prices. */
function formato(locale: string, decimales: number, moneda?: string): Intl.NumberFormat {
  const clave = `${locale} ${decimales} ${moneda}`
  let guardado = formatos.get(clave)
  if (!guardado) {
    guardado = new Intl.NumberFormat(locale, {
      minimumFractionDigits: decimales,
      maximumFractionDigits: decimales,
      // Otherwise a difference of nothing could read "-$0.00".
      signDisplay: 'negative',
      ...(moneda && { style: 'currency', currency: moneda, currencyDisplay: 'narrowSymbol' }),
    })
    formatos.set(clave, guardado)
  }
  return guardado
}

/** An amount in the restaurant's currency. What is no number shows as zero. */
export function formatearMoneda(valor: unknown, como: OpcionesMoneda | LugarDeImporte = {}): string {
  const numero = Number(valor)
  const importe = Number.isFinite(numero) ? numero : 0
  const { decimals = hayCentavos() ? 2 : 0, symbol = true } =
    typeof como === 'string' ? { decimals: decimalesEn[como](importe) } : como
  const locale = localeEmpresa()
  if (!symbol) return formato(locale, decimals).format(importe)
  try {
    return formato(locale, decimals, monedaEmpresa()).format(importe)
  } catch {
    // The restaurant's currency is no currency code.
    return `$${formato(locale, decimals).format(importe)}`
  }
}

/** Ninety Mexican cents buy nothing, but 2,45 € are not 2 €. */
const bastanEnteros = () => dineroDe(monedaEmpresa()).redondo >= 100

const decimalesEn = {
  corto: (importe: number) => (Number.isInteger(importe) ? 0 : undefined),
  lista: () => (bastanEnteros() ? 0 : undefined),
  libros: (importe: number) => (Number.isInteger(redondearCentavos(importe)) ? undefined : 2),
}

/** What comes in or goes out, with its sign: "+$5.00", "−$5.00", and "$0.00" for what is nothing. */
export function formatearCambio(valor: number, lugar?: LugarDeImporte): string {
  const escrito = formatearMoneda(Math.abs(valor), lugar)
  return escrito === formatearMoneda(0, lugar) ? escrito : `${valor < 0 ? '−' : '+'}${escrito}`
}

export function formatearImporte(valor: number | null | undefined, conSimbolo = true): string {
  return formatearMoneda(valor ?? 0, { symbol: conSimbolo })
}

/** The number that `formatearMoneda` shows in a list. */
export const redondearEnLista = (valor: number): number =>
  bastanEnteros() ? Math.round(valor) : redondearCentavos(valor)

/** An amount beside an axis, where room is short: "$1.5k", "$20M". */
export function formatearEje(valor: number): string {
  // Where no cents go round, a month's sales have eight digits.
  const [parte, letra] = valor >= 10_000_000 ? [1_000_000, 'M'] : valor >= 1000 ? [1000, 'k'] : [1, '']
  const corto = valor / parte
  return formatearMoneda(corto, { decimals: Number.isInteger(corto) ? 0 : 1 }).replace(
    /\d(?=\D*$)/,
    `$&${letra}`,
  )
}
