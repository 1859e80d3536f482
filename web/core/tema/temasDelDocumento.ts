import { aplicarTemaAElemento } from '@/core/tema/aplicarTemaAElemento.ts'
import type { TemaSitio } from '@/core/tema/TemaSitio.ts'

/** A theme that somebody wants on the whole page. Kept as text, so that nobody can change it afterwards. */
interface Capa {
  readonly texto: string
}

/** The themes put on the page; the last one shows. */
let capas: readonly Capa[] = []
let puesto: { readonly texto: string; readonly quitar: () => void } | null = null

/** Puts a theme on the page, over all others or under them. The result takes it away again. */
export function ponerTemaEnDocumento(texto: string, lugar: 'encima' | 'debajo' = 'encima'): () => void {
  const capa: Capa = { texto }
  capas = lugar === 'encima' ? [...capas, capa] : [capa, ...capas]
  mostrarLaUltima()
  return () => {
    capas = capas.filter((otra) => otra !== capa)
    mostrarLaUltima()
  }
}

/**
 * Changes the page's own look while a theme may lie over it. Both write the same properties of the root element:
 * without taking the theme off first, the change would show through it, and be lost when the theme goes.
 */
export function cambiarBajoElTema(cambiar: () => void): void {
  quitarElPuesto()
  cambiar()
  mostrarLaUltima()
}

function mostrarLaUltima(): void {
  const texto = capas.at(-1)?.texto
  if (texto === puesto?.texto) return
  quitarElPuesto()
  if (texto === undefined) return
  const tema = JSON.parse(texto) as TemaSitio
  puesto = { texto, quitar: aplicarTemaAElemento(document.documentElement, tema) }
}

function quitarElPuesto(): void {
  puesto?.quitar()
  puesto = null
}
