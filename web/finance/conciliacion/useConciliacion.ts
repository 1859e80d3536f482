import { useLectura } from '@/core/backend/useLectura.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import type { DiasConciliados } from '@/finance/conciliacion/periodos.ts'

/** A reconciliation of the whole restaurant, whose terminals and card serve all branches. */
export function useConciliacion<Datos>(
  que: string,
  { desde, hasta }: DiasConciliados,
  leer: (desde: string, hasta: string) => Promise<Datos>,
) {
  return useLectura({
    clave: ['libros', idEmpresaActual(), que, desde, hasta],
    leer: () => leer(desde, hasta),
    recordada: true,
  })
}
