import { useCartaDelSitio } from '@/site/menu/cartaDelSitio.ts'
import { menuDeCarta } from '@/site/menu/menuDeCarta.ts'

/** The menu that the site sells from; every screen that asks shares one copy. */
export function useMenuPublico() {
  return useCartaDelSitio(menuDeCarta)
}
