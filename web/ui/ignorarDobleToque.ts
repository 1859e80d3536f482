const DOBLE_MS = 400
const MISMO_LUGAR_PX = 24

interface Toque {
  /** The dialog in which it fell; none for the page itself. */
  readonly capa: Element | null
  readonly x: number
  readonly y: number
  readonly cuando: number
}

/**
 * Keeps the second half of a double tap from what the first half has opened, or closed, over the same place: whoever had
 * chosen a table that way had ordered the dish that lay behind it. Gives the way to end it.
 */
export function ignorarDobleToque(): () => void {
  let ultimo: Toque | null = null
  function alPulsar(evento: PointerEvent): void {
    const { target, clientX: x, clientY: y, detail, pointerType } = evento
    // Keys press what they are on, and a label presses its own field.
    if (detail === 0 || !(target instanceof Element)) return
    const toque = { capa: target.closest('[role$=dialog]'), x, y, cuando: performance.now() }
    // Of a mouse the browser counts the clicks, at the speed that its owner has set.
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
