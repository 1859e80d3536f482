import { type CartaDelSitio, useCartaDelSitio } from '@/site/menu/cartaDelSitio.ts'

/** By dish, the name of the promotion in which the cheapest one is free. */
export function useInsigniasPromo() {
  return useCartaDelSitio(insigniasPromo)
}

export function insigniasPromo({ promociones }: CartaDelSitio): ReadonlyMap<string, string> {
  const insignias = new Map<string, string>()
  for (const { name, platillos } of promociones) {
    for (const id of platillos) if (!insignias.has(id)) insignias.set(id, name)
  }
  return insignias
}
