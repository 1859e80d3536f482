/**
 * Leads the keyboard and the screen reader to the heading of what has just come, or else to the page's content: what was
 * pressed to get there is gone, and took their place with it.
 */
export function enfocarTitulo(titulo = document.querySelector<HTMLElement>('h1')): void {
  const destino = titulo ?? document.querySelector('main')
  if (!destino) return
  destino.tabIndex = -1
  destino.focus({ preventScroll: true })
}
