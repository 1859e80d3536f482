import type { ComandaPantalla } from '@/kitchen/comandas/ComandaPantalla.ts'

/** Gives a round that has not changed the object that it had before: its card is then not drawn anew. */
export function conservarIguales(
  antes: readonly ComandaPantalla[],
  ahora: readonly ComandaPantalla[],
): ComandaPantalla[] {
  const previas = new Map(antes.map((comanda) => [comanda.id, comanda]))
  return ahora.map((comanda) => {
    const previa = previas.get(comanda.id)
    return previa && JSON.stringify(previa) === JSON.stringify(comanda) ? previa : comanda
  })
}
