/*
 * Describes a dish's page from the dish's own name and description, or with a sentence on the
 * restaurant and its ways to order where the description is blank; with no dish, the title and
 * path are the menu's.
 */
import { nombreEmpresa } from '@/core/empresa/empresaActual.ts'
import { conMayuscula } from '@/core/texto/conMayuscula.ts'
import { rutaProducto } from '@/site/enlacesSitio.ts'
import type { ProductoPublico } from '@/site/menu/MenuPublico.ts'
import { comoSePide } from '@/site/pedidos/comoSePide.ts'
import type { OpcionesSeo } from '@/site/seo/metadatos.ts'

/** What a dish's page says of itself; without one it is taken for the menu's. */
export function seoDeProducto(
  producto: Pick<ProductoPublico, 'id' | 'slug' | 'name' | 'description'> | null | undefined,
): OpcionesSeo {
  return {
    title: producto?.name ?? 'Menú',
    description:
      producto?.description ||
      `${producto?.name || 'Platillo'} en ${nombreEmpresa('nuestro restaurante')}. ${conMayuscula(comoSePide('pide a domicilio o recoge en sucursal'))}.`,
    path: producto ? rutaProducto(producto) : '/menu',
  }
}
