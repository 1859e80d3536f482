import { localeEmpresa, monedaEmpresa } from '@/core/empresa/empresaActual.ts'
import { hayCentavos } from '@/ui/importe.ts'

interface OpcionesMoneda {
  decimals?: number
  symbol?: boolean
}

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
export function formatearMoneda(
  valor: unknown,
  { decimals = hayCentavos() ? 2 : 0, symbol = true }: OpcionesMoneda = {},
): string {
  const numero = Number(valor)
  const importe = Number.isFinite(numero) ? numero : 0
  const locale = localeEmpresa()
  if (!symbol) return formato(locale, decimals).format(importe)
  try {
    return formato(locale, decimals, monedaEmpresa()).format(importe)
  } catch {
    // The restaurant's currency is no currency code.
    return `$${formato(locale, decimals).format(importe)}`
  }
}

export function formatearImporte(valor: number | null | undefined, conSimbolo = true): string {
  return formatearMoneda(valor ?? 0, { symbol: conSimbolo })
}

/** A price or a note where room is short: "$38", and "$38.50" where there are cents. */
export function formatearCorto(valor: unknown): string {
  return formatearMoneda(valor, Number.isInteger(Number(valor)) ? { decimals: 0 } : {})
}
