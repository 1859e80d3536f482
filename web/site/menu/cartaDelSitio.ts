import { skipToken, useQuery } from '@tanstack/react-query'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { paginaServidaDe } from '@/core/sitio/paginaServida.ts'
import type { AjustesDeEnvio } from '@/site/marco/envioGratis.ts'
import type { CategoriaPublica, ProductoPublico } from '@/site/menu/MenuPublico.ts'

/** What the site shows of the menu and around it, as the backend gives it at once. */
export interface CartaDelSitio {
  readonly categorias: readonly Omit<CategoriaPublica, 'products'>[]
  /** By name. */
  readonly platillos: readonly ProductoPublico[]
  /** The branches at work, in the restaurant's order. */
  readonly sucursales: readonly {
    readonly id: string
    readonly ajustes: (AjustesDeEnvio & { readonly web_enabled: boolean | null }) | null
  }[]
  /** The promotions that give away the cheapest dish. */
  readonly promociones: readonly (Pick<
    Fila<'promotions'>,
    'id' | 'name' | 'valid_days' | 'valid_dine_in' | 'valid_pickup' | 'valid_delivery'
  > & { readonly platillos: readonly string[] })[]
  readonly banners: readonly Pick<Fila<'menu_banners'>, 'id' | 'image_url' | 'title' | 'link_url'>[]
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
  return data as unknown as CartaDelSitio
}
