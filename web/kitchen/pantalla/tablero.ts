import { reposarLoMovido } from '@/ui/reposarLoMovido.ts'
import { unaParada } from '@/ui/unaParada.ts'
import { variosRef } from '@/ui/variosRef.ts'

/** The height of a grid row and the gap between cards, as in `estiloTablero`. */
const FILA_PX = 2
const ENTRE_TARJETAS_PX = 12

/**
 * The `ref` of the list of rounds: each row reads on in the list's order, and each card stands right below the one above
 * it. Side by side in rows, all cards would be as tall as the longest next to them, and fewer would fit.
 */
export const tablero = variosRef(repartirTarjetas, unaParada, reposarLoMovido)

function repartirTarjetas(lista: HTMLElement | null) {
  if (!lista) return
  // The browser measures before it paints, so no card is seen where it does not stay.
  const alturas = new ResizeObserver((tarjetas) => {
    for (const { target, borderBoxSize } of tarjetas) {
      const filas = Math.ceil(((borderBoxSize[0]?.blockSize ?? 0) + ENTRE_TARJETAS_PX) / FILA_PX)
      if (target instanceof HTMLElement) target.style.gridRowEnd = `span ${filas}`
    }
  })
  const repartir = () => {
    const columnas = getComputedStyle(lista).gridTemplateColumns.split(' ').length
    Array.from(lista.children).forEach((tarjeta, lugar) => {
      if (tarjeta instanceof HTMLElement) tarjeta.style.gridColumnStart = `${(lugar % columnas) + 1}`
      alturas.observe(tarjeta)
    })
  }
  const llegadas = new MutationObserver(repartir)
  llegadas.observe(lista, { childList: true })
  const ancho = new ResizeObserver(repartir)
  ancho.observe(lista)
  repartir()
  return () => {
    alturas.disconnect()
    ancho.disconnect()
    llegadas.disconnect()
  }
}

export const estiloTablero =
  'grid grid-flow-row-dense auto-rows-[2px] grid-cols-[repeat(auto-fill,minmax(min(250px,100%),1fr))] items-start gap-x-3'
