const DESVANECIDO = '2.5rem'

/**
 * The `ref` of an element that scrolls one way: fades the edge behind which something is hidden. `alMedir` learns how
 * much does not fit, in pixels.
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
  // A new element makes the row longer without changing the size of its frame, of which the other observer tells.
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
