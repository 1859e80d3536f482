const MARGEN = '-40px'

let vigia: IntersectionObserver | undefined

/**
 * The `ref` of an element that comes in as the visitor scrolls to it. It is hidden only once the browser has found it
 * out of sight: what a page begins with is there at once, also where the server drew it.
 */
export function aparecerAlLlegar(elemento: HTMLElement | null) {
  if (!elemento) return
  vigia ??= new IntersectionObserver(alMoverse, { rootMargin: MARGEN })
  const propio = vigia
  propio.observe(elemento)
  return () => propio.unobserve(elemento)
}

function alMoverse(entradas: readonly IntersectionObserverEntry[], observador: IntersectionObserver): void {
  for (const { target, isIntersecting, boundingClientRect } of entradas) {
    if (!(target instanceof HTMLElement)) continue
    const porLlegar = !isIntersecting && boundingClientRect.top > innerHeight
    // Nobody sees it go: hundreds of cards that fade at once keep a phone busy for seconds.
    target.style.transition = porLlegar ? 'none' : ''
    target.style.opacity = porLlegar ? '0' : ''
    target.style.translate = porLlegar ? '0 12px' : ''
    if (!porLlegar) observador.unobserve(target)
  }
}
