import { useEffect, useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import type { VistaMesas } from '@/service/croquis/VistaMesas.ts'

/** How a person wants to see the tables: as chosen last, on whatever device. */
export function useVistaMesas(): readonly [VistaMesas, (vista: VistaMesas) => void] {
  const userId = useAuth().user?.id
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
        if (vigente && data) setGuardada(data.view_mode)
      })
    return () => {
      vigente = false
    }
  }, [userId])

  // An answer that comes late does not undo a choice made meanwhile.
  return [elegida ?? guardada ?? 'list', setElegida]
}
