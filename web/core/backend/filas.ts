import type { PostgrestError } from '@supabase/supabase-js'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { REPETIDA, SIN_FILA } from '@/core/backend/codigosDeRechazo.ts'
import type { Database } from '@/core/backend/esquema.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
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
  valores: Tablas[Tabla]['Insert'] & Omit<Tablas[Tabla]['Update'], 'id' | 'branch_id'>,
): Promise<PostgrestError | null> {
  const { error } = await clienteBackend
    .from(tabla as 'suppliers')
    .insert({ ...(valores as Tablas['suppliers']['Insert']), id })
    .abortSignal(limiteDeEspera())
  if (error?.code !== REPETIDA) return error
  // No row moves to another branch, not even to its own.
  const { branch_id: _, ...cambios } = valores as { branch_id?: string }
  const alCambiar = await fijarEnFila(tabla, id, cambios)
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

/** Columns whose last write got no answer, by the row's id: what is stored there may no longer be what a form has read. */
const enDuda = new Map<string, readonly string[]>()

/**
 * Sends what differs from the row as a form has read it, which has to hold every column that is sent. After a try without
 * an answer that also goes along which it may have changed.
 */
export async function enviarCambios<Valores extends object>(
  leida: { readonly id: string } & { readonly [Columna in keyof Valores]: unknown },
  valores: Valores,
  enviar: (cambios: Partial<Valores>) => Promise<PostgrestError | null>,
): Promise<PostgrestError | null> {
  const { id } = leida
  const dudosas = Object.entries(valores).filter(([columna]) => enDuda.get(id)?.includes(columna))
  const cambios: Partial<Valores> = { ...cambiosDe(valores, leida), ...Object.fromEntries(dudosas) }
  const error = await enviar(cambios)
  if (!error) enDuda.delete(id)
  else if (esErrorTransitorio(error)) enDuda.set(id, Object.keys(cambios))
  return error
}

/** The same for a single table. A row that is gone is an error, here and below: a write that finds nothing is none by itself. */
export async function cambiarFila<Tabla extends TablaConId, Valores extends Tablas[Tabla]['Update']>(
  tabla: Tabla,
  leida: { readonly id: string } & { readonly [Columna in keyof Valores]: unknown },
  valores: Valores,
): Promise<PostgrestError | null> {
  return enviarCambios(leida, valores, async (cambios) =>
    Object.keys(cambios).length > 0 ? fijarEnFila(tabla, leida.id, cambios) : null,
  )
}

/**
 * For a press that means what it says, whatever the row holds by now: a switch, a table that was moved. One that moves a
 * state on names in `vista` what its screen showed of the row, and gets `SIN_FILA` where somebody else has been there.
 */
export async function fijarEnFila<Tabla extends TablaConId>(
  tabla: Tabla,
  id: string,
  valores: Tablas[Tabla]['Update'],
  vista: Partial<Tablas[Tabla]['Row']> = {},
): Promise<PostgrestError | null> {
  const escritura = clienteBackend
    .from(tabla as 'suppliers')
    .update(valores as Tablas['suppliers']['Update'])
    .eq('id', id)
  for (const [columna, valor] of Object.entries(vista)) {
    if (valor === null) escritura.is(columna, null)
    else escritura.eq(columna, valor)
  }
  const { error } = await escritura.select('id').abortSignal(limiteDeEspera()).single()
  return error
}

/** Deletes a row. One that is gone already is no error: perhaps the browser has sent the same twice. */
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
  return error?.code === SIN_FILA && (await yaNoEsta(tabla, id)) ? null : error
}

/** Whether a row is gone. False also where nobody could tell. */
export const yaNoEsta = async (tabla: TablaConId, id: string): Promise<boolean> =>
  (await leerFila(tabla, id)) === null

/**
 * Whether a row holds these values by now. A browser repeats a request by itself when its connection breaks before the
 * answer: where the second one is refused because of the first, the row tells that it was done.
 */
export async function yaQuedo<Tabla extends TablaConId>(
  tabla: Tabla,
  id: string,
  valores: Partial<Tablas[Tabla]['Row']>,
): Promise<boolean> {
  const fila = await leerFila(tabla, id, Object.keys(valores))
  return Boolean(fila) && Object.keys(cambiosDe(valores, fila ?? {})).length === 0
}

/** Null when there is none, undefined when nobody could tell. */
async function leerFila(
  tabla: TablaConId,
  id: string,
  columnas: readonly string[] = [],
): Promise<object | null | undefined> {
  const { data, error } = await clienteBackend
    .from(tabla as 'suppliers')
    .select(['id', ...columnas].join())
    .eq('id', id)
    .abortSignal(limiteDeEspera())
    .maybeSingle()
  return error ? undefined : data
}
