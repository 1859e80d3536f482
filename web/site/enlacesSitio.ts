import { seOfrece } from '@/core/empresa/seOfrece.ts'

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
export const enlacesSitio = () =>
  ENLACES.filter(
    ({ ruta }) =>
      (ruta !== '/club' || seOfrece('club')) && (ruta !== '/sucursales' || seOfrece('sucursales')),
  )

export function rutaProducto({ id, slug }: { readonly id: string; readonly slug?: string | null }): string {
  return `/producto/${slug || id}`
}
