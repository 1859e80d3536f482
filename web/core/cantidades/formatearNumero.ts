import { localeEmpresa } from '@/core/empresa/empresaActual.ts'

/** How many there are of something, with its thousands: "2,300". */
export const formatearNumero = (cuantos: number): string => cuantos.toLocaleString(localeEmpresa())
