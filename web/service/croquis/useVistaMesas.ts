import { useEffect, useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import type { VistaMesas } from '@/service/croquis/VistaMesas.ts'

/**
 * How a person wants to see the tables: as chosen last, on whatever device. Until that is read it is what this device knows: the
 * list would become a floor plan under the finger that presses a table.
 */
export function useVistaMesas(): readonly [VistaMesas, (vista: VistaMesas) => void] {
  const userId = useAuth().user?.id
  const llave = `vista-de-mesas:${userId}`
  const [guardada, setGuardada] = useState<VistaMesas | null>(null)
  const [elegida, setElegida] = useState<VistaMesas | null>(null)

  useEffect(() => {
    if (!userId) return
    let vigente = true
    void clienteBackend
      .from('user_view_preferences')
      .select('view_mode')
      .eq('user_id', userId)
      .maybeSingle()
      .then(({ data }) => {
        if (!vigente || !data) return
        recordar(llave, data.view_mode)
        setGuardada(data.view_mode)
      })
    return () => {
      vigente = false
    }
  }, [userId, llave])

  function elegir(vista: VistaMesas): void {
    recordar(llave, vista)
    setElegida(vista)
  }
  // An answer that comes late does not undo a choice made meanwhile.
  return [elegida ?? guardada ?? (recordado(llave) === 'floorplan' ? 'floorplan' : 'list'), elegir]
}
