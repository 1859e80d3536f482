import { paisEmpresa } from '@/core/empresa/empresaActual.ts'

/**
 * Stands beside a price that is typed. Menus in the United States say theirs without the tax, and a till adds nothing to one:
 * the restaurant would pay the tax of every sale itself.
 */
export const notaDePrecio = (): string | undefined =>
  paisEmpresa().code === 'US'
    ? 'Escribe el precio con el sales tax incluido: es todo lo que paga el cliente.'
    : undefined
