import { normalizarBusqueda } from '@/core/texto/normalizarBusqueda.ts'

/** 1 when every word that was typed occurs in the text, in any order and without regard to accents; else 0. */
export function coincideBusqueda(texto: string, busqueda: string): 0 | 1 {
  const donde = normalizarBusqueda(texto)
  const palabras = normalizarBusqueda(busqueda).split(/\s+/)
  return palabras.every((palabra) => donde.includes(palabra)) ? 1 : 0
}
