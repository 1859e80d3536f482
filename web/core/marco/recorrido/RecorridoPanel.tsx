/*
 * Owns the progress of the guided tour and shows the current step in a dialog. A null avance means
 * closed. Starts arrive either as a flag left before this component mounted or as a window event
 * afterwards, and both pass through tomarInicio, so one start is used once. Opening and closing
 * are announced to the rest of the page by event.
 */
import { Dialog } from 'radix-ui'
import { useEffect, useState } from 'react'
import { EscenaRecorrido } from '@/core/marco/recorrido/EscenaRecorrido.tsx'
import { PASOS_RECORRIDO } from '@/core/marco/recorrido/pasosRecorrido.ts'
import {
  avisarRecorridoAbierto,
  EVENTO_INICIAR_RECORRIDO,
  marcarRecorridoVisto,
  tomarInicio,
} from '@/core/marco/recorrido/recorrido.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'

interface Avance {
  readonly numero: number
  /** Forwards or backwards, as the person went last: a step with nothing to show is passed over the same way. */
  readonly direccion: 1 | -1
}

/** The guided tour of the panel; it waits until someone starts it. */
export function RecorridoPanel() {
  const { user } = useAuth()
  const [avance, setAvance] = useState<Avance | null>(null)
  const paso = avance && PASOS_RECORRIDO[avance.numero]
  const abierto = paso != null

  useEffect(() => {
    const iniciar = () => tomarInicio() && setAvance({ numero: 0, direccion: 1 })
    iniciar()
    window.addEventListener(EVENTO_INICIAR_RECORRIDO, iniciar)
    return () => window.removeEventListener(EVENTO_INICIAR_RECORRIDO, iniciar)
  }, [])

  useEffect(() => {
    avisarRecorridoAbierto(abierto)
    // Also runs on unmount, so listeners do not go on believing that the tour is open after the
    // panel has gone.
    return () => avisarRecorridoAbierto(false)
  }, [abierto])

  // Finishing, declining and leaving midway all end here, so each counts as having seen the tour.
  function cerrar() {
    marcarRecorridoVisto(user?.id)
    setAvance(null)
  }

  // With 13 steps, going on from index 12 gives 13, the length, and closes; going back from 0
  // gives -1 and changes nothing. When a step's target is missing, alFaltar repeats the last
  // direction: stepping back from 10 onto a missing 9 leads to 8.
  function mover(direccion: 1 | -1) {
    if (!avance) return
    const numero = avance.numero + direccion
    if (numero === PASOS_RECORRIDO.length) cerrar()
    else if (numero >= 0) setAvance({ numero, direccion })
  }

  return (
    <Dialog.Root open={abierto} onOpenChange={cerrar}>
      {avance && paso && (
        <EscenaRecorrido
          paso={paso}
          numero={avance.numero}
          alMover={mover}
          alCerrar={cerrar}
          alFaltar={() => mover(avance.direccion)}
        />
      )}
    </Dialog.Root>
  )
}
