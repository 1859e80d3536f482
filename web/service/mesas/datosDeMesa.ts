import type { Mesa } from '@/service/mesas/Mesa.ts'

/** A table as it is typed. */
interface FormaMesa {
  readonly numero: string
  readonly capacidad: string
}

export const MESA_REPETIDA = 'Ya existe una mesa con ese número'
const CAPACIDAD = 4

/** What to store about a table, or why it cannot be. `mesa` is the one being edited. */
export function datosDeMesa(
  { numero, capacidad }: FormaMesa,
  mesas: readonly Pick<Mesa, 'id' | 'table_number'>[],
  mesa?: Pick<Mesa, 'id'>,
): Pick<Mesa, 'table_number' | 'capacity'> | { readonly error: string } {
  const table_number = Number.parseInt(numero, 10)
  if (!(table_number > 0)) return { error: 'Número de mesa inválido' }
  if (mesas.some((otra) => otra.table_number === table_number && otra.id !== mesa?.id)) {
    return { error: MESA_REPETIDA }
  }
  const lugares = Number.parseInt(capacidad, 10)
  return { table_number, capacity: lugares > 0 ? lugares : CAPACIDAD }
}
