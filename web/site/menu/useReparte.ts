import { type CartaDelSitio, useCartaDelSitio } from '@/site/menu/cartaDelSitio.ts'

/** Whether any branch takes what is ordered here to its customers: the site must not promise it in vain. */
export function useReparte(): boolean {
  return useCartaDelSitio(algunaReparte).data ?? true
}

const algunaReparte = ({ sucursales }: CartaDelSitio) =>
  sucursales.some(({ ajustes }) => ajustes?.delivery_enabled !== false)
