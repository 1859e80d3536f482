import { conMayuscula } from '@/core/texto/conMayuscula.ts'
import { unirConY } from '@/core/texto/unirConY.ts'
import { comoSePide } from '@/site/pedidos/comoSePide.ts'
import type { SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'

export function rutaPaginaSucursal({
  estadoSlug,
  slug,
}: Pick<SucursalPublica, 'estadoSlug' | 'slug'>): string {
  return `/sucursales/${estadoSlug}/${slug}`
}

export function seoSucursal({ slug, nombre, zona, estado, calle, horarioSeo }: SucursalPublica): {
  title: string
  description: string
} {
  const lugar = [zona, estado].filter(Boolean).join(', ')
  const nombreYLugar = lugar ? `${nombre} en ${lugar}` : nombre
  const modos = conMayuscula(comoSePide('a domicilio o para recoger', slug))
  const frases = [nombreYLugar, calle, horarioSeo, modos].filter(Boolean)
  return {
    title: nombre.includes(zona) ? nombre : nombreYLugar,
    description: frases.map((frase) => `${frase}.`).join(' '),
  }
}

/** Where the branch brings orders. One that names no neighbourhoods leaves it to the checkout, which knows its area. */
export function textoDeEntrega({ colonias, ciudad }: Pick<SucursalPublica, 'colonias' | 'ciudad'>): string {
  const alrededor = ciudad && ` de ${ciudad}`
  return colonias.length > 0
    ? `Entregamos a domicilio en ${unirConY(colonias)}, además de zonas cercanas${alrededor}.`
    : `Entregamos a domicilio en zonas cercanas${alrededor}. Escribe tu dirección al pedir y te decimos si llegamos.`
}
