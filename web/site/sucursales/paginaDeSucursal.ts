import type { SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'

export function rutaPaginaSucursal({
  estadoSlug,
  slug,
}: Pick<SucursalPublica, 'estadoSlug' | 'slug'>): string {
  return `/sucursales/${estadoSlug}/${slug}`
}

export function seoSucursal({ nombre, zona, estado, calle, horarioSeo }: SucursalPublica): {
  title: string
  description: string
} {
  const lugar = [zona, estado].filter(Boolean).join(', ')
  const nombreYLugar = lugar ? `${nombre} en ${lugar}` : nombre
  const frases = [nombreYLugar, calle, horarioSeo, 'A domicilio o para recoger'].filter(Boolean)
  return {
    title: nombre.includes(zona) ? nombre : nombreYLugar,
    description: frases.map((frase) => `${frase}.`).join(' '),
  }
}
