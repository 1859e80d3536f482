import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'

/** An amount on a line of a list, where its column needs no more: "$1234.50". */
export const importeLlano = (importe: number): string => formatearMoneda(importe, { llano: true })
