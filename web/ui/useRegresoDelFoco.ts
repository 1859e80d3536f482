import { useState } from 'react'

/**
 * Gives the keyboard back to whatever opened a dialog; the dialog itself only knows triggers of its own. To be called
 * in a component that comes and goes with the dialog's content.
 */
export function useRegresoDelFoco(): (evento: Event) => void {
  const [{ pantalla, elemento }] = useState(() => ({
    pantalla: location.pathname,
    elemento: elementoQueAbre(),
  }))
  return (evento) => {
    evento.preventDefault()
    // Where the dialog led to another screen, that one decides.
    if (pantalla === location.pathname) elemento?.focus({ preventScroll: true })
  }
}

/** Of a menu, which is gone by the time the dialog closes, it is the button. */
function elementoQueAbre(): HTMLElement | null {
  const activo = document.activeElement
  const boton = activo?.closest('[role="menu"]')?.getAttribute('aria-labelledby')
  if (boton) return document.getElementById(boton)
  return activo instanceof HTMLElement ? activo : null
}
