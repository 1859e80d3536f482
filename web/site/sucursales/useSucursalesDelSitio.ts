import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { paginaServidaDe } from '@/core/sitio/paginaServida.ts'
import { type CartaDelSitio, type SucursalDelSitio, useCartaDelSitio } from '@/site/menu/cartaDelSitio.ts'

const sucursales = (carta: CartaDelSitio) => carta.sucursales

/** The branches at work with their terms, which the server sends along with every page; null until they are known. */
export function useSucursalesDelSitio(): readonly SucursalDelSitio[] | null {
  const { data } = useCartaDelSitio(sucursales)
  const servidas = paginaServidaDe(idEmpresaActual() ?? '')?.entregas as
    | readonly SucursalDelSitio[]
    | undefined
  return data ?? servidas ?? null
}
