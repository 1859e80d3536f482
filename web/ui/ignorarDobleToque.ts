/** As phones count it. Whoever knows the way presses the next button a moment later, and means it. */
export const DOBLE_MS = 300
const MISMO_LUGAR_PX = 24

interface Toque {
  /** The dialog in which the tap fell; null for the page itself. */
  readonly capa: Element | null
  readonly x: number
  readonly y: number
  readonly cuando: number
}

/**
 * Keeps the second half of a double tap from what the first half has opened, or closed, over the same place: whoever
 * chose a table that way ordered the dish that lay behind. The result ends it.
 */
export function ignorarDobleToque(): () => void {
  let ultimo: Toque | null = null
  function alPulsar(evento: PointerEvent): void {
    const { target, clientX: x, clientY: y, detail, pointerType } = evento
    // Without `detail` it was no tap: a key pressed the button, or a label its own field.
    if (detail === 0 || !(target instanceof Element)) return
    const toque = { capa: target.closest('[role$=dialog]'), x, y, cuando: performance.now() }
    // The browser itself counts the clicks of a mouse, at the speed that its owner has set.
    const doble = pointerType === 'mouse' ? detail > 1 : ultimo !== null && sonUnoDoble(ultimo, toque)
    if (doble && ultimo?.capa !== toque.capa) {
      evento.preventDefault()
      evento.stopImmediatePropagation()
      return
    }
    ultimo = toque
  }
  window.addEventListener('click', alPulsar, { capture: true })
  return () => window.removeEventListener('click', alPulsar, { capture: true })
}

function sonUnoDoble(uno: Toque, otro: Toque): boolean {
  return otro.cuando - uno.cuando < DOBLE_MS && Math.hypot(otro.x - uno.x, otro.y - uno.y) < MISMO_LUGAR_PX
}
