import { paisEmpresa } from '@/core/empresa/empresaActual.ts'
import { conMayuscula } from '@/core/texto/conMayuscula.ts'
import { unirConY } from '@/core/texto/unirConY.ts'
import { comoSePide } from '@/site/pedidos/comoSePide.ts'
import type { SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'

/**
 * The branch whose page an address leads to. Branches of every country had theirs under Mexico's, and these links are out
 * there.
 */
export function sucursalEn<Una extends Pick<SucursalPublica, 'estadoSlug' | 'slug'>>(
  sucursales: readonly Una[],
  { estado, sucursal }: { readonly estado?: string | undefined; readonly sucursal?: string | undefined },
): Una | undefined {
  const con = (cual: string | undefined) =>
    sucursales.find(({ estadoSlug, slug }) => estadoSlug === cual && slug === sucursal)
  return con(estado) ?? (estado === 'mx' ? con(paisEmpresa().code.toLowerCase()) : undefined)
}

export function seoSucursal({ slug, nombre, zona, estado, calle, horarioSeo }: SucursalPublica): {
  title: string
  description: string
} {
  // Nothing lies "en Sucursal principal".
  const esLugar = !/^sucursal\b/i.test(zona) || !nombre.includes(zona)
  const lugar = [esLugar && zona, estado].filter(Boolean).join(', ')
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
