import { useState } from 'react'

/**
 * Gives the focus back to whatever opened a dialog; the library only knows triggers of its own. To be called in a
 * component that comes and goes with the dialog's content.
 */
export function useRegresoDelFoco(): (evento: Event) => void {
  const [{ pantalla, elemento }] = useState(() => ({
    pantalla: location.pathname,
    elemento: elementoQueAbre(),
  }))
  return (evento) => {
    evento.preventDefault()
    // Where the dialog led to another screen, that screen decides.
    if (pantalla === location.pathname) elemento?.focus({ preventScroll: true })
  }
}

/**
 * The element that has the focus. For a menu's entry it is the menu's button, since the menu is gone by the time the
 * dialog closes.
 */
function elementoQueAbre(): HTMLElement | null {
  const activo = document.activeElement
  const boton = activo?.closest('[role="menu"]')?.getAttribute('aria-labelledby')
  if (boton) return document.getElementById(boton)
  return activo instanceof HTMLElement ? activo : null
}
