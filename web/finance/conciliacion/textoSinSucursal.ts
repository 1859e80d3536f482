import { unirConY } from '@/core/texto/unirConY.ts'

/** Terminals whose commission lowers no branch's profit, and the way to mend it. */
export const textoSinSucursal = (terminales: readonly string[]): string =>
  `${terminales.length === 1 ? 'La terminal' : 'Las terminales'} ${unirConY(terminales)} no ${terminales.length === 1 ? 'tiene' : 'tienen'} sucursal, y su comisión no se descuenta de ninguna ganancia: escribe su número de serie en la sucursal donde cobra.`
