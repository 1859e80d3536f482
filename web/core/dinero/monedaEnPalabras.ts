import { localeEmpresa, monedaEmpresa } from '@/core/empresa/empresaActual.ts'

/** What people call the restaurant's money: "pesos", "soles". */
export function monedaEnPalabras(): string {
  const formato = new Intl.NumberFormat(localeEmpresa(), {
    style: 'currency',
    currency: monedaEmpresa(),
    currencyDisplay: 'name',
  })
  const nombre = formato.formatToParts(2).find(({ type }) => type === 'currency')?.value
  return nombre?.split(' ')[0] ?? 'dinero'
}
