import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react'
import { useNavigationType } from 'react-router'

const ID = 'contenido'

/** The first thing that the keyboard reaches: past the navigation, straight to the screen. */
export function SaltarAlContenido() {
  return (
    <a
      href={`#${ID}`}
      onClick={(evento) => {
        evento.preventDefault()
        document.getElementById(ID)?.focus()
      }}
      className="fixed top-2 left-2 z-50 -translate-y-20 rounded-lg border bg-popover px-4 py-3 text-sm font-medium text-popover-foreground shadow-lg focus:translate-y-0"
    >
      Saltar al contenido
    </a>
  )
}

/** The page's first screen leaves focus and scroll to the browser. */
let primeraPantalla = true

/** The screen within its frame. */
export function ContenidoPantalla({ children }: { readonly children: ReactNode }) {
  const contenido = useRef<HTMLElement>(null)
  const llegada = useNavigationType()

  const alLlegar = useEffectEvent(() => {
    if (primeraPantalla) {
      primeraPantalla = false
      return
    }
    if (llegada !== 'POP') window.scrollTo(0, 0)
    // The link that led here went away with the last screen and took the keyboard's place with it.
    if (document.activeElement === document.body) contenido.current?.focus({ preventScroll: true })
  })
  useEffect(() => alLlegar(), [])

  return (
    <main ref={contenido} id={ID} tabIndex={-1} className="flex-1 px-4 py-5 outline-none md:px-6 md:py-6">
      {children}
    </main>
  )
}
