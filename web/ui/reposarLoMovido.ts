import { DOBLE_MS } from '@/ui/ignorarDobleToque.ts'

const relojes = new WeakMap<Element, ReturnType<typeof setTimeout>>()

/**
 * The `ref` of a list out of which rows go while people press: what has just come into another's place takes no press that was
 * meant for that one. A colleague's charge moves the accounts on, and the next table would be charged; the second half of a
 * double tap deletes another dish. After that time a finger on its way can stop, and no sooner can one aim anew.
 */
export function reposarLoMovido(lista: HTMLElement | null) {
  if (!lista) return
  let antes = Array.from(lista.children)
  const vigia = new MutationObserver(() => {
    const ahora = Array.from(lista.children)
    ahora.forEach((fila, lugar) => {
      if (lugar < antes.length && antes[lugar] !== fila) reposar(fila)
    })
    antes = ahora
  })
  vigia.observe(lista, { childList: true })
  return () => vigia.disconnect()
}

function reposar(fila: Element): void {
  if (!(fila instanceof HTMLElement)) return
  fila.style.pointerEvents = 'none'
  clearTimeout(relojes.get(fila))
  relojes.set(
    fila,
    setTimeout(() => fila.style.removeProperty('pointer-events'), DOBLE_MS),
  )
}
