import type { PostgrestError } from '@supabase/supabase-js'
import { useRef } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { REPETIDA } from '@/core/backend/codigosDeRechazo.ts'
import type { Database } from '@/core/backend/esquema.ts'
import type { TablaConId } from '@/core/backend/filas.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'

type Nueva<Tabla extends TablaConId> = Database['public']['Tables'][Tabla]['Insert']

/**
 * Adds rows that nobody may write over, all of them or none. Sent again as it was, because the answer got lost, a form
 * counts once; whoever has changed it meanwhile adds other rows, and sees both.
 */
export function useAltaUnica() {
  const ultima = useRef<{ readonly forma: string; readonly ids: readonly string[] } | null>(null)

  return async function agregar<Tabla extends TablaConId>(
    tabla: Tabla,
    /** What was typed, without the moment of sending. */
    forma: object,
    valores: Nueva<Tabla> | readonly Nueva<Tabla>[],
  ): Promise<PostgrestError | null> {
    const nuevas = [valores].flat() as Nueva<'repair_ticket_updates'>[]
    const texto = JSON.stringify([tabla, forma])
    if (ultima.current?.forma !== texto) ultima.current = { forma: texto, ids: nuevas.map(nuevoUuid) }
    const { ids } = ultima.current
    const { error } = await clienteBackend
      .from(tabla as 'repair_ticket_updates')
      .insert(nuevas.map((fila, lugar) => ({ ...fila, id: ids[lugar] ?? nuevoUuid() })))
      .abortSignal(limiteDeEspera(true))
    if (error && error.code !== REPETIDA) return error
    ultima.current = null
    return null
  }
}
