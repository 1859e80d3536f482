import type { PostgrestError } from '@supabase/supabase-js'
import { useRef } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { REPETIDA } from '@/core/backend/codigosDeRechazo.ts'
import type { Database } from '@/core/backend/esquema.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'

type Tablas = Database['public']['Tables']
type Tabla = 'checklist_assignments' | 'repair_tickets' | 'repair_ticket_updates'

/**
 * Adds rows that nobody may write over. Sent again as it was, because the answer got lost, a form counts once; whoever
 * has changed it meanwhile adds another row, and sees both.
 */
export function useAltaUnica() {
  const ultima = useRef<{ readonly forma: string; readonly id: string } | null>(null)

  return async function agregar<Nombre extends Tabla>(
    tabla: Nombre,
    /** What was typed, without the moment of sending. */
    forma: object,
    valores: Tablas[Nombre]['Insert'],
  ): Promise<PostgrestError | null> {
    const texto = JSON.stringify(forma)
    if (ultima.current?.forma !== texto) ultima.current = { forma: texto, id: nuevoUuid() }
    const { error } = await clienteBackend
      .from(tabla as 'repair_ticket_updates')
      .insert({ ...(valores as Tablas['repair_ticket_updates']['Insert']), id: ultima.current.id })
      .abortSignal(limiteDeEspera(true))
    if (error && error.code !== REPETIDA) return error
    ultima.current = null
    return null
  }
}
