/** Links on guests' screens and tickets: only https, and none that a printer or QR reader would cut at a blank. */
export function urlResenaValida(texto: string | null | undefined): string | null {
  const limpio = texto?.trim() ?? ''
  return !/\s/.test(limpio) && URL.parse(limpio)?.protocol === 'https:' ? limpio : null
}
