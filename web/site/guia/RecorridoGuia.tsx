/*
 * Runs a guide step by step in a full-screen dialog. `RecorridoGuia` holds the progress and moves
 * it by buttons or arrow keys; `Escena` has the current step's element looked for, lights it and
 * places the card. A step whose element is missing is reported back and taken out of the list, so
 * the total shown shrinks with it.
 */
import { Dialog } from 'radix-ui'
import { useEffect, useEffectEvent, useState } from 'react'
import { useLocation } from 'react-router'
import { haptic } from '@/core/movil/appMovil.ts'
import { type AvanceGuia, mover, quitar } from '@/site/guia/avanceGuia.ts'
import type { ContextoGuia, PasoGuia } from '@/site/guia/Guia.ts'
import { marcarGuiaEnCurso } from '@/site/guia/guiaEnCurso.ts'
import { TarjetaPasoGuia } from '@/site/guia/TarjetaPasoGuia.tsx'
import { useObjetivoGuia } from '@/site/guia/useObjetivoGuia.ts'
import { useCerrarConAtras } from '@/ui/useCerrarConAtras.ts'

interface RecorridoGuiaProps {
  readonly pasos: readonly PasoGuia[]
  readonly contexto: ContextoGuia
  readonly onCerrar: () => void
}

/** How far the light reaches beyond what it shows. */
const HOLGURA = 6

/** Leads the visitor from page to page, with light on what each step explains. */
export function RecorridoGuia({ pasos, contexto, onCerrar }: RecorridoGuiaProps) {
  // `pasos` only sets the start. From then on the list in the state counts, since steps can be
  // taken out of it.
  const [avance, setAvance] = useState<AvanceGuia>({ pasos, lugar: 0, direccion: 1 })
  const paso = avance.pasos[avance.lugar]
  useEffect(() => {
    // Set for as long as the tour is mounted; the cleanup clears it however the tour ends.
    marcarGuiaEnCurso(true)
    return () => marcarGuiaEnCurso(false)
  }, [])

  function ir(direccion: 1 | -1): void {
    void haptic('light')
    // With no step left in that direction the tour closes, so "next" on the last step ends it.
    const siguiente = mover(avance, direccion)
    if (siguiente) setAvance(siguiente)
    else onCerrar()
  }
  // An effect event sees the progress of the latest render, though the listener is added only
  // once. A plain function caught by that effect would go on moving from the first step.
  const alTeclear = useEffectEvent((evento: KeyboardEvent) => {
    // With them the arrows are the browser's own.
    if (evento.altKey || evento.ctrlKey || evento.metaKey) return
    if (evento.key === 'ArrowRight') ir(1)
    else if (evento.key === 'ArrowLeft') ir(-1)
    else return
    // Reached only for the two arrows, so other keys keep their usual effect.
    evento.preventDefault()
  })
  useEffect(() => {
    window.addEventListener('keydown', alTeclear)
    return () => window.removeEventListener('keydown', alTeclear)
  }, [])

  // Stands after the hooks, which must run on every render. There is no step when the list is
  // empty.
  if (!paso) return null
  return (
    <Dialog.Root open onOpenChange={onCerrar}>
      <Dialog.Portal>
        <Escena
          paso={paso}
          contexto={contexto}
          numero={avance.lugar + 1}
          total={avance.pasos.length}
          onAnterior={avance.lugar > 0 ? () => ir(-1) : undefined}
          onSiguiente={() => ir(1)}
          onCerrar={onCerrar}
          alFaltar={() => setAvance((antes) => quitar(antes, paso))}
        />
      </Dialog.Portal>
    </Dialog.Root>
  )
}

interface EscenaProps {
  readonly paso: PasoGuia
  readonly contexto: ContextoGuia
  readonly numero: number
  readonly total: number
  /**
   * Undefined on the first step, where there is no way back.
   */
  readonly onAnterior: (() => void) | undefined
  readonly onSiguiente: () => void
  readonly onCerrar: () => void
  /**
   * Updates from the state at that moment, not from the one last drawn, as the element may be
   * given up on later.
   */
  readonly alFaltar: () => void
}

function Escena({ alFaltar, ...tarjeta }: EscenaProps) {
  const { paso, onCerrar } = tarjeta
  // While the answer is "espera" the page is dimmed without a card.
  const vista = useObjetivoGuia(paso, alFaltar)
  // Each page that the guide leads to has its own way back.
  useCerrarConAtras(onCerrar, useLocation().pathname)
  // With a box, a frame 6 pixels wider on each side is drawn, and its huge shadow darkens the
  // rest: left 100 and width 200 become 94 and 212. Without one, a plain layer dims everything.
  const caja = vista.en === 'objetivo' ? vista.caja : null
  return (
    <Dialog.Content
      aria-describedby={undefined}
      onOpenAutoFocus={(evento) => evento.preventDefault()}
      className="sitio fixed inset-0 z-70 outline-none"
    >
      <Dialog.Title hidden>{paso.titulo}</Dialog.Title>
      {caja ? (
        <div
          aria-hidden
          className="pointer-events-none fixed rounded-xl shadow-[0_0_0_3px_var(--enfasis),0_0_0_9999px_rgb(0_0_0/0.72)]"
          style={{
            left: caja.left - HOLGURA,
            top: caja.top - HOLGURA,
            width: caja.width + 2 * HOLGURA,
            height: caja.height + 2 * HOLGURA,
          }}
        />
      ) : (
        <div aria-hidden className="absolute inset-0 bg-black/72" />
      )}
      {vista.en !== 'espera' && <TarjetaPasoGuia key={paso.id} {...tarjeta} caja={caja} />}
    </Dialog.Content>
  )
}
