import type { Database } from '@/core/backend/esquema.ts'
import { esUuid } from '@/core/texto/esUuid.ts'
import { areasDePlatillo } from '@/menu/areas/areasDePlatillo.ts'
import type { Carta, Producto } from '@/menu/carta/leerCarta.ts'
import { type Proteina, precioDesdeProteinas } from '@/menu/proteinas/Proteina.ts'
import { escribirImporte, esImporte, leerImporte } from '@/ui/importe.ts'

/** A product as it is typed. */
export interface FormaProducto extends Pick<Producto, 'name' | 'category_id' | 'available'> {
  readonly description: string
  readonly price: string
  readonly price_before: string
  /** The branch's area that makes the product, if any. */
  readonly estacion: string | null
  readonly is_featured: boolean
  readonly internal_only: boolean
  /** The stored photo, or a file that was chosen and is not stored yet. */
  readonly foto: string | File | null
}

type CartaDeProducto = Pick<Carta, 'categorias' | 'estaciones'>

export function formaDeProducto(
  producto: Producto | null,
  { categorias, estaciones }: CartaDeProducto,
): FormaProducto {
  return {
    name: producto?.name ?? '',
    description: producto?.description ?? '',
    price: producto ? escribirImporte(producto.price) : '',
    price_before: producto?.price_before == null ? '' : escribirImporte(producto.price_before),
    category_id: producto?.category_id ?? categorias[0]?.id ?? '',
    available: producto?.available ?? true,
    estacion: producto && estacionDe(producto, estaciones),
    is_featured: producto?.is_featured ?? false,
    internal_only: producto?.internal_only ?? false,
    foto: producto?.image_url ?? null,
  }
}

/** Products belong to all branches, and each has an area of its own for them. */
function estacionDe(producto: Producto, estaciones: Carta['estaciones']): string | null {
  return areasDePlatillo(producto).find((area) => estaciones.some(({ id }) => id === area)) ?? null
}

type Registro = Database['public']['Tables']['products']['Insert']

export type RevisionProducto =
  | {
      readonly tipo: 'completo'
      readonly registro: Omit<Registro, 'price'> & Partial<Pick<Registro, 'price'>>
      /** The area of this branch to which the dish moves; its id is null when it leaves them all. */
      readonly area: { readonly id: string | null } | null
    }
  | { readonly tipo: 'sinNombre' }
  | { readonly tipo: 'incompleto'; readonly titulo: string; readonly texto: string }

/**
 * What of the form goes into the product's row. As long as the proteins of a stored product are not known, its price is
 * not known either, and is left alone.
 */
export function revisarProducto(
  forma: FormaProducto,
  previo: Producto | null,
  { estaciones }: Pick<Carta, 'estaciones'>,
  proteinas: readonly Proteina[] | null,
  promociones: readonly string[],
): RevisionProducto {
  const desde = proteinas && precioDesdeProteinas(proteinas)
  if (!forma.name.trim()) return { tipo: 'sinNombre' }
  if (proteinas && desde === null && !esImporte(forma.price)) {
    return {
      tipo: 'incompleto',
      titulo: 'Falta el precio',
      texto: 'Escribe el precio del platillo o agrégale proteínas con precio.',
    }
  }
  if (forma.price_before && !esImporte(forma.price_before)) {
    return { tipo: 'incompleto', titulo: 'Error', texto: 'Revisa el precio de antes.' }
  }
  if (!esUuid(forma.category_id)) {
    return { tipo: 'incompleto', titulo: 'Error', texto: 'Por favor selecciona una categoría válida' }
  }
  const { name, category_id, available, is_featured, internal_only, estacion } = forma
  return {
    tipo: 'completo',
    registro: {
      name,
      description: forma.description || null,
      ...(proteinas && { price: desde ?? leerImporte(forma.price) }),
      price_before: forma.price_before ? leerImporte(forma.price_before) : null,
      category_id,
      available,
      participates_in_promos: promociones.length > 0,
      is_featured,
      internal_only,
      ...(!previo && { work_area_id: estacion }),
      ...(previo?.image_url && forma.foto === null && { image_url: null }),
    },
    area: previo && estacionDe(previo, estaciones) !== estacion ? { id: estacion } : null,
  }
}
