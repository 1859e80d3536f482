/*
 * Shows the opening form or the closing dialog, depending on whether there is a session. It keeps
 * the cashier's count in its own state, tagged with the session's id, so the count outlives a
 * closed dialog as long as this component stays mounted. A count with another id is ignored, not
 * erased, until something new is typed.
 */
import { useState } from 'react'
import type { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import { AperturaCaja } from '@/pos/sesion/AperturaCaja.tsx'
import { CierreCaja, type ConteoCaja } from '@/pos/sesion/CierreCaja.tsx'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'

const SIN_CONTAR: ConteoCaja = { contado: '', notas: '' }

interface DialogoAperturaCierreProps {
  readonly abierto: boolean
  readonly onCerrar: () => void
  readonly currentSession: SesionCaja | null
  readonly onSessionChange: (sesion: SesionCaja | null) => void
  readonly sinInternet: boolean
  readonly gestor: GestorSincronizacion | null
  readonly bloqueoCierre: string | null
}

/** Opens the drawer where none is open, and counts the one that is. */
export function DialogoAperturaCierre({
  abierto,
  onCerrar: cerrar,
  currentSession,
  onSessionChange,
  sinInternet,
  gestor,
  bloqueoCierre,
}: DialogoAperturaCierreProps) {
  // Another device may close the session, and the next one is counted anew.
  const [escrito, setEscrito] = useState({ sesion: '', conteo: SIN_CONTAR })
  // Has to stay below useState: hooks must run on each render, also on those that show nothing.
  if (!abierto) return null
  if (!currentSession) {
    return (
      <AperturaCaja sinInternet={sinInternet} gestor={gestor} onAbierta={onSessionChange} onCerrar={cerrar} />
    )
  }
  const { id } = currentSession
  return (
    <CierreCaja
      sesion={currentSession}
      conteo={escrito.sesion === id ? escrito.conteo : SIN_CONTAR}
      onConteo={(conteo) => setEscrito({ sesion: id, conteo })}
      sinInternet={sinInternet}
      bloqueo={bloqueoCierre}
      onCerrada={() => {
        // Open without a session would mean AperturaCaja, so the dialog is closed along with
        // letting go of the session.
        cerrar()
        onSessionChange(null)
      }}
      onCerrar={cerrar}
    />
  )
}
