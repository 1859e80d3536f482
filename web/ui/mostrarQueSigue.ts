const DESVANECIDO = '2.5rem'

/**
 * For what scrolls one way, as its `ref`: the edge behind which something is hidden fades.
 * `alMedir` learns how much does not fit, in pixels.
 */
export function mostrarQueSigue(marco: HTMLElement | null, alMedir?: (oculto: number) => void) {
  if (!marco) return
  const medir = () => {
    const { scrollWidth, clientWidth, scrollHeight, clientHeight, scrollLeft, scrollTop } = marco
    const alLado = scrollWidth > clientWidth + 1
    const oculto = alLado ? scrollWidth - clientWidth : scrollHeight - clientHeight
    const antes = alLado ? scrollLeft : scrollTop
    const orilla = (sigue: boolean) => (sigue ? DESVANECIDO : '0px')
    marco.style.maskImage =
      oculto > 1
        ? `linear-gradient(to ${alLado ? 'right' : 'bottom'}, transparent, black ${orilla(antes > 1)}, black calc(100% - ${orilla(antes < oculto - 1)}), transparent)`
        : ''
    alMedir?.(oculto)
  }
  const tamanos = new ResizeObserver(medir)
  const observar = () => {
    for (const elemento of [marco, ...marco.children]) tamanos.observe(elemento)
  }
  // What joins a row makes it longer, and its frame stays as it is.
  const contenido = new MutationObserver(observar)
  observar()
  contenido.observe(marco, { childList: true })
  marco.addEventListener('scroll', medir, { passive: true })
  return () => {
    tamanos.disconnect()
    contenido.disconnect()
    marco.removeEventListener('scroll', medir)
  }
}
