const MARCA_DEL_BOT = /—?\s*Pedido\s+(?:por|levantado por el)\s+Agente Bot\s*\(WhatsApp\)/gi

/** What the customer asked for, without the words by which the ordering bot signs its orders. */
export function limpiarIndicaciones(notas: string | null | undefined): string {
  return (notas ?? '').replace(MARCA_DEL_BOT, '').replace(/^[\s—|]+|[\s—|]+$/g, '')
}
