/**
 * Writes counts with Mexican grouping, 1234567 as 1,234,567, through one formatter that all calls
 * share.
 */
const formato = new Intl.NumberFormat('es-MX')

export const numeroPlataforma = (numero: number): string => formato.format(numero)
