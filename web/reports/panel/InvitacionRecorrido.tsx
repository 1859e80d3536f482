import { useState } from 'react'
import {
  iniciarRecorrido,
  marcarRecorridoVisto,
  recorridoVisto,
  useRecorridoAbierto,
} from '@/core/marco/recorrido/recorrido.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { Button } from '@/ui/Button.tsx'

/** Offers the panel's tour to whoever has neither taken nor declined it. */
export function InvitacionRecorrido() {
  const { user } = useAuth()
  const [contestada, setContestada] = useState(false)
  // The tour may be taken from the user's menu, too.
  const enRecorrido = useRecorridoAbierto()
  if (!user || contestada || enRecorrido || recorridoVisto(user.id)) return null

  function contestar() {
    marcarRecorridoVisto(user?.id)
    setContestada(true)
  }

  return (
    <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-1 rounded-xl border px-4 py-2">
      <p className="text-sm text-pretty">
        ¿Quieres un recorrido rápido del panel? Te enseña dónde está cada cosa.
      </p>
      <div className="flex flex-wrap gap-2">
        <Button
          variant="outline"
          onClick={() => {
            contestar()
            iniciarRecorrido()
          }}
        >
          Ver recorrido
        </Button>
        <Button variant="ghost" onClick={contestar}>
          No, gracias
        </Button>
      </div>
    </div>
  )
}
