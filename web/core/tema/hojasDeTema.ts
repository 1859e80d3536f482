import { estiloSitio } from '@/core/tema/estilosSitio.ts'
import { esFuenteSitio, FUENTES_SITIO, type IdFuenteSitio } from '@/core/tema/fuentesSitio.ts'
import { hojaDeFuentes } from '@/core/tema/hojaDeFuentes.ts'
import type { TemaSitio } from '@/core/tema/TemaSitio.ts'

export function hojaDeFuente(id: IdFuenteSitio): string {
  return hojaDeFuentes(FUENTES_SITIO[id].google)
}

/** The stylesheets with the web fonts that a page in this theme is written in. */
export function hojasDeTema({ id, tipografia }: TemaSitio): readonly string[] {
  const elegidas = [tipografia?.titulos, tipografia?.texto].filter(esFuenteSitio)
  const { googleFonts } = estiloSitio(id)
  // With both fonts chosen, nothing is written in the style's own ones.
  const delEstilo = googleFonts && elegidas.length < 2 ? [googleFonts] : []
  return [...new Set([...delEstilo, ...elegidas.map(hojaDeFuente)])]
}
