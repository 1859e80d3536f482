import type { PostgrestError } from '@supabase/supabase-js'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { REPETIDA, SIN_FILA } from '@/core/backend/codigosDeRechazo.ts'
import type { Database } from '@/core/backend/esquema.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

type Tablas = Database['public']['Tables']
export type TablaConId = {
  [Tabla in keyof Tablas]: Tablas[Tabla]['Row'] extends { id: string } ? Tabla : never
}[keyof Tablas]

/**
 * Adds a row under the id that its form has made. When an earlier try went in and its answer got lost, the row is
 * there already and takes what the form says now.
 */
export async function crearFila<Tabla extends TablaConId>(
  tabla: Tabla,
  id: string,
  valores: Tablas[Tabla]['Insert'],
): Promise<PostgrestError | null> {
  const { error } = await clienteBackend
    .from(tabla as 'suppliers')
    .insert({ ...(valores as Tablas['suppliers']['Insert']), id })
    .abortSignal(limiteDeEspera())
  if (error?.code !== REPETIDA) return error
  // No row moves to another branch, not even to its own.
  const { branch_id: _, ...cambios } = valores as { branch_id?: string }
  const alCambiar = await cambiarFila(tabla, id, cambios)
  return alCambiar?.code === SIN_FILA ? error : alCambiar
}

/**
 * What of these values differs from the row that a form has read. Saved with the rest, a form that stood open for an hour
 * would undo what somebody else has changed meanwhile.
 */
export function cambiosDe<Valores extends object>(valores: Valores, antes: object): Partial<Valores> {
  const leidos = antes as Readonly<Record<string, unknown>>
  const cambios = Object.entries(valores).filter(
    ([columna, valor]) => JSON.stringify(valor) !== JSON.stringify(leidos[columna]),
  )
  return Object.fromEntries(cambios) as Partial<Valores>
}

/**
 * With `antes`, the row as the form has read it, only what differs is written. A row that is gone is an error, here and
 * below: a write that finds nothing is none by itself.
 */
export async function cambiarFila<Tabla extends TablaConId>(
  tabla: Tabla,
  id: string,
  todos: Tablas[Tabla]['Update'],
  antes?: object,
): Promise<PostgrestError | null> {
  const valores = antes ? cambiosDe(todos, antes) : todos
  if (Object.keys(valores).length === 0) return null
  const { error } = await clienteBackend
    .from(tabla as 'suppliers')
    .update(valores as Tablas['suppliers']['Update'])
    .eq('id', id)
    .select('id')
    .abortSignal(limiteDeEspera())
    .single()
  return error
}

export async function borrarFila<Tabla extends TablaConId>(
  tabla: Tabla,
  id: string,
): Promise<PostgrestError | null> {
  const { error } = await clienteBackend
    .from(tabla as 'suppliers')
    .delete()
    .eq('id', id)
    .select('id')
    .abortSignal(limiteDeEspera())
    .single()
  return error
}
