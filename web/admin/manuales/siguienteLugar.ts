/** The place after all of these; the gaps that deleted ones left stay. */
export function siguienteLugar(puestos: readonly { readonly display_order: number }[]): number {
  return puestos.reduce((lugar, { display_order }) => Math.max(lugar, display_order + 1), 0)
}
