import { type RefObject, useEffect, useRef } from 'react'

interface BuscarTrasCobrar {
  /** The ref of the element around the menu. */
  readonly menu: RefObject<HTMLDivElement | null>
  /** To be called before the account that was charged is closed. */
  readonly alCobrar: () => void
}

/** Puts the keyboard into the menu's search once an account is charged: the next customer is waiting. */
export function useBuscarTrasCobrar(cobrando: boolean): BuscarTrasCobrar {
  const menu = useRef<HTMLDivElement>(null)
  const cobrada = useRef(false)
  useEffect(() => {
    if (cobrando || !cobrada.current) return
    cobrada.current = false
    // On a touch screen a keyboard would rise over the menu.
    if (!matchMedia('(pointer: fine)').matches) return
    // Runs after the dialog's own timer, which gives the focus back to the account that has just gone.
    const reloj = setTimeout(() => menu.current?.querySelector<HTMLElement>('[type="search"]')?.focus())
    return () => clearTimeout(reloj)
  }, [cobrando])
  return {
    menu,
    alCobrar() {
      cobrada.current = true
    },
  }
}
