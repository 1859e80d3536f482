import { skipToken, useQuery } from '@tanstack/react-query'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { paginaServidaDe } from '@/core/sitio/paginaServida.ts'
import type { TerminosPromocion } from '@/menu/promociones/promocionVigente.ts'
import type { CategoriaPublica, ProductoPublico } from '@/site/menu/MenuPublico.ts'

/** What the site shows of the menu and around it, as the backend gives it at once. */
export interface CartaDelSitio {
  readonly categorias: readonly Omit<CategoriaPublica, 'products'>[]
  /** By name. */
  readonly platillos: readonly ProductoPublico[]
  readonly sucursales: readonly SucursalDelSitio[]
  readonly ofertas: readonly Oferta[]
  readonly banners: readonly Pick<Fila<'menu_banners'>, 'id' | 'image_url' | 'title' | 'link_url'>[]
}

/** A branch at work; they come in the restaurant's order. */
export interface SucursalDelSitio extends Pick<Fila<'branches'>, 'id' | 'slug' | 'name' | 'timezone'> {
  /** On which terms it takes orders from the site. */
  readonly ajustes: Pick<
    Fila<'business_settings'>,
    | 'web_enabled'
    | 'web_open_time'
    | 'web_close_time'
    | 'web_schedule_days'
    | 'delivery_enabled'
    | 'delivery_fee'
    | 'delivery_min_order'
    | 'envio_gratis'
  > | null
}

/** A promotion that is switched on, whatever its days and hours. */
export interface Oferta extends TerminosPromocion, Pick<Fila<'promotions'>, 'id' | 'name' | 'description'> {
  /** Of so many of these dishes the cheapest is free; null for all other promotions. */
  readonly regalo: { readonly cuantos: number; readonly platillos: readonly string[] } | null
}

const FRESCA_MS = 5 * 60 * 1000

/** One copy serves every screen that asks; each takes its part. `elegir` must be the same function every time. */
export function useCartaDelSitio<Parte>(elegir: (carta: CartaDelSitio) => Parte) {
  const empresa = idEmpresaActual()
  const servida = empresa ? paginaServidaDe(empresa) : null
  return useQuery({
    queryKey: claveDeCarta(empresa),
    queryFn: empresa ? () => leerCartaDelSitio(empresa) : skipToken,
    staleTime: FRESCA_MS,
    initialData: (servida?.carta ?? undefined) as CartaDelSitio | undefined,
    initialDataUpdatedAt: servida?.momento,
    select: elegir,
  })
}

export const claveDeCarta = (empresa: string | null) => ['public-menu', empresa] as const

async function leerCartaDelSitio(empresa: string): Promise<CartaDelSitio> {
  const { data } = await clienteBackend
    .rpc('carta_del_sitio', { p_company: empresa }, { get: true })
    .throwOnError()
  return conForma<CartaDelSitio>(data)
}
