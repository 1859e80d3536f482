/** What the page's content is called in its address. */
export const CONTENIDO = 'contenido'

/** The first thing that the keyboard reaches: past the navigation, straight to what the page is about. */
export function SaltarAlContenido() {
  return (
    <a
      href={`#${CONTENIDO}`}
      onClick={(evento) => {
        evento.preventDefault()
        document.getElementById(CONTENIDO)?.focus()
      }}
      className="fixed top-2 left-2 z-50 -translate-y-20 rounded-lg border bg-popover px-4 py-3 text-sm font-medium text-popover-foreground shadow-lg focus:translate-y-0 print:hidden"
    >
      Saltar al contenido
    </a>
  )
}
