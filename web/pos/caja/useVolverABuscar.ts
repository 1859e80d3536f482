import { type RefObject, useEffect, useRef } from 'react'

interface VolverABuscar {
  /** The ref of the element around the menu. */
  readonly menu: RefObject<HTMLDivElement | null>
  /** To be called before what was done is closed. */
  readonly alTerminar: () => void
}

/**
 * Puts the keyboard into the menu's search once an account is charged or the drawer is opened: the next customer is
 * waiting.
 */
export function useVolverABuscar(ocupada: boolean): VolverABuscar {
  const menu = useRef<HTMLDivElement>(null)
  const terminado = useRef(false)
  useEffect(() => {
    if (ocupada || !terminado.current) return
    terminado.current = false
    // On a touch screen a keyboard would rise over the menu.
    if (!matchMedia('(pointer: fine)').matches) return
    // Runs after the dialog's own timer, which gives the focus back to what has just gone.
    const reloj = setTimeout(() => menu.current?.querySelector<HTMLElement>('[type="search"]')?.focus())
    return () => clearTimeout(reloj)
  }, [ocupada])
  return {
    menu,
    alTerminar() {
      terminado.current = true
    },
  }
}
