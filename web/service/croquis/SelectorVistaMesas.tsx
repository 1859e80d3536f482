/*
 * Switches between the two table views and saves the choice for the signed-in user. The parent
 * holds the current view and is told first; saving follows in the background.
 */
import { List, Map as Mapa } from 'lucide-react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import type { VistaMesas } from '@/service/croquis/VistaMesas.ts'
import { Segmentos } from '@/ui/Segmentos.tsx'

const VISTAS = [
  { valor: 'list', etiqueta: 'Listado', icono: List },
  { valor: 'floorplan', etiqueta: 'Croquis', icono: Mapa },
] as const

interface SelectorVistaMesasProps {
  readonly value: VistaMesas
  readonly onChange: (vista: VistaMesas) => void
}

/** The tables as a list or as they stand in the room. The choice is kept for the next time. */
export function SelectorVistaMesas({ value, onChange }: SelectorVistaMesasProps) {
  const userId = useAuth().user?.id

  // Calls `onChange` before anything is awaited, so the view does not wait for the network.
  async function elegir(view_mode: VistaMesas): Promise<void> {
    onChange(view_mode)
    // Without a user there is no row to save to; the choice still applies on screen.
    if (!userId) return
    // With `user_id` as the conflict key, a later choice overwrites the user's row.
    const { error } = await clienteBackend
      .from('user_view_preferences')
      .upsert({ user_id: userId, view_mode, updated_at: new Date().toISOString() }, { onConflict: 'user_id' })
    // A failed save is only logged, and the chosen view stays.
    if (error) console.error('Error saving view preference:', error)
  }

  return (
    <Segmentos
      aria-label="Vista de las mesas"
      className="w-52 max-sm:w-40 max-sm:grow"
      valor={value}
      onCambio={(vista) => void elegir(vista)}
      opciones={VISTAS}
    />
  )
}
