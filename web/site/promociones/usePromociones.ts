/*
 * Picks two lists from the site's menu: the promotions with at least one channel that the
 * restaurant sells through, and the dishes of one category, cheapest first. The hook passes the
 * picking function to the menu query and gives empty lists until there is data.
 */
import { type CartaDelSitio, useCartaDelSitio } from '@/site/menu/cartaDelSitio.ts'
import { platillosDeCarta } from '@/site/menu/menuDeCarta.ts'
import { canalesDeOferta } from '@/site/promociones/regalosDeHoy.ts'

/**
 * Compared letter by letter, so a category named "combos" would not be found.
 */
const CATEGORIA = 'Combos'

/** Everything that the restaurant offers for less, on whatever day. */
export function usePromociones() {
  const { data, isLoading, isError, refetch } = useCartaDelSitio(promocionesDeCarta)
  return {
    ...(data ?? { promociones: [], combos: [] }),
    cargando: isLoading,
    reintentar: isError && !data ? refetch : null,
  }
}

function promocionesDeCarta(carta: CartaDelSitio) {
  const categoria = carta.categorias.find(({ name }) => name === CATEGORIA)
  return {
    promociones: carta.ofertas.filter((oferta) => canalesDeOferta(oferta).length > 0),
    combos: platillosDeCarta(carta)
      .filter(({ category_id }) => category_id === categoria?.id)
      .sort((uno, otro) => uno.price - otro.price),
  }
}
