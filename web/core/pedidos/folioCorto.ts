/**
 * The number by which people call an order to each other. One that was taken by phone has the long one of its request, of which
 * the end tells it from others.
 */
export function folioCorto(folio: string | null | undefined): string | null {
  return folio ? `#${folio.replace(/^CC-.*-/, '…')}` : null
}
