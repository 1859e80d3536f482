import { useEffect, useState } from 'react'
import { AvisoPendiente } from '@/ui/AvisoPendiente.tsx'
import { puedeRecargarse } from '@/ui/usePreguntarAlSalir.ts'

/** What the cash-register app calls its notices: that the network is back, that an update waits. */
const AVISOS = ['tavrix-caja-aviso', 'tavrix-caja-actualizacion']

/**
 * The cash-register app lays its notices over the page, where they cover what is being sold, and reloads without a question.
 * This takes their place: it hides them, says the same, and presses their buttons when nothing would be lost.
 */
export function AvisosDeLaCaja() {
  const [cuadros, setCuadros] = useState<readonly HTMLElement[]>([])
  useEffect(() => {
    if (!('tavrixCaja' in window)) return
    const mirar = () => {
      const vistos = AVISOS.flatMap((id) => document.getElementById(id) ?? [])
      for (const cuadro of vistos) cuadro.hidden = true
      setCuadros((previos) =>
        `${previos.map(({ id }) => id)}` === `${vistos.map(({ id }) => id)}` ? previos : vistos,
      )
    }
    const vigia = new MutationObserver(mirar)
    vigia.observe(document.body, { childList: true })
    mirar()
    return () => vigia.disconnect()
  }, [])

  return cuadros.map((cuadro) => {
    const [principal, secundario] = cuadro.querySelectorAll('button')
    const pulsar = (boton: HTMLButtonElement | undefined) => {
      if (!boton) return
      // Over the page it rests for a moment, so that no finger on its way to something else presses it.
      boton.disabled = false
      boton.click()
    }
    return (
      <AvisoPendiente
        key={cuadro.id}
        texto={cuadro.firstElementChild?.textContent ?? ''}
        accion={principal?.textContent ?? ''}
        onAccion={async () => {
          if (await puedeRecargarse()) pulsar(principal)
        }}
        onDespues={() => pulsar(secundario)}
      />
    )
  })
}
