import { useRef } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { REPETIDA } from '@/core/backend/codigosDeRechazo.ts'
import type { Database } from '@/core/backend/esquema.ts'
import type { TablaConId } from '@/core/backend/filas.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'

type Nueva<Tabla extends TablaConId> = Database['public']['Tables'][Tabla]['Insert']

interface Intento {
  readonly ids: readonly string[]
  /** What was typed at the first try. */
  readonly forma: string
  readonly cambiada: boolean
}

/**
 * Adds rows that nobody may write over, all of them or none. Sent again after its answer got lost, a form counts once.
 * Whoever has changed it in between is told that it was stored already: both versions would count.
 */
export function useAltaUnica() {
  const intentos = useRef(new Map<TablaConId, Intento>())

  return async function agregar<Tabla extends TablaConId>(
    tabla: Tabla,
    /** What was typed, without the moment of sending. */
    forma: object,
    valores: Nueva<Tabla> | readonly Nueva<Tabla>[],
    /** Hears under which ids they are stored. */
    alGuardar?: (...ids: readonly string[]) => void,
  ): Promise<Error | null> {
    const nuevas = [valores].flat() as Nueva<'repair_ticket_updates'>[]
    const texto = JSON.stringify(forma)
    const anterior = intentos.current.get(tabla)
    const intento = {
      // A form that was changed may have more rows than before.
      ids: nuevas.map((_, lugar) => anterior?.ids[lugar] ?? nuevoUuid()),
      forma: texto,
      cambiada: anterior !== undefined && (anterior.cambiada || anterior.forma !== texto),
    }
    intentos.current.set(tabla, intento)
    const { error } = await clienteBackend
      .from(tabla as 'repair_ticket_updates')
      .insert(nuevas.map((fila, lugar) => ({ ...fila, id: intento.ids[lugar] ?? nuevoUuid() })))
      .abortSignal(limiteDeEspera())
    if (error && error.code !== REPETIDA) return error
    intentos.current.delete(tabla)
    if (error && intento.cambiada) {
      return new Error(
        'Ya quedó registrado como estaba antes del cambio. Revísalo; si falta algo, regístralo aparte.',
      )
    }
    alGuardar?.(...intento.ids)
    return null
  }
}
