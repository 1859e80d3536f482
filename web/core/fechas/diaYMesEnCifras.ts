import { paisEmpresa } from '@/core/empresa/empresaActual.ts'

/** "02/01", and "01/02" where the month is written first: guests there would read the first of February. */
export const diaYMesEnCifras = (dia: string, mes: string): string =>
  paisEmpresa().code === 'US' ? `${mes}/${dia}` : `${dia}/${mes}`
