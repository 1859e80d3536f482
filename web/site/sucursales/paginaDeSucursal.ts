/** What the address and the description of a branch's public page are made of. */
interface PaginaDeSucursal {
  readonly slug: string
  readonly estadoSlug: string
  readonly nombre: string
  readonly zona: string
  readonly estado: string
  readonly calle: string
  /** Opening hours in a phrase for search engines. */
  readonly horarioSeo: string
}

export function rutaPaginaSucursal({
  estadoSlug,
  slug,
}: Pick<PaginaDeSucursal, 'estadoSlug' | 'slug'>): string {
  return `/sucursales/${estadoSlug}/${slug}`
}

export function seoSucursal(pagina: Omit<PaginaDeSucursal, 'estadoSlug' | 'slug'>): {
  title: string
  description: string
} {
  const { nombre, zona, estado, calle, horarioSeo } = pagina
  const lugar = [zona, estado].filter(Boolean).join(', ')
  const nombreYLugar = lugar ? `${nombre} en ${lugar}` : nombre
  const frases = [nombreYLugar, calle, horarioSeo, 'A domicilio o para recoger'].filter(Boolean)
  return {
    title: nombre.includes(zona) ? nombre : nombreYLugar,
    description: frases.map((frase) => `${frase}.`).join(' '),
  }
}
