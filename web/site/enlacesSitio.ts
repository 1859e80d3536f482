import type { Empresa } from '@/core/empresa/Empresa.ts'

const ENLACES = [
  { texto: 'Inicio', ruta: '/' },
  { texto: 'Menú', ruta: '/menu' },
  { texto: 'Promociones', ruta: '/promociones' },
  { texto: 'Nosotros', ruta: '/nosotros' },
  { texto: 'Sucursales', ruta: '/sucursales' },
  { texto: 'Contacto', ruta: '/contacto' },
  { texto: 'Club', ruta: '/club' },
] as const

/** The public site's pages, in the order in which header, menu and footer name them. */
export const enlacesSitio = (company: Empresa | null) =>
  ENLACES.filter(({ ruta }) => ruta !== '/club' || company?.club_activo)

export function rutaProducto({ id, slug }: { readonly id: string; readonly slug?: string | null }): string {
  return `/producto/${slug || id}`
}
