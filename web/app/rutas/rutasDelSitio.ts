/*
 * Ties the paths of the public site to screens whose code is imported on demand. Both lists are
 * built once, while the module loads, and the larger takes in the entries of the smaller, so a
 * page that the server draws and the same page in the site's frame share one Pantalla.
 * precargarPantalla searches the larger list after the staff's routes and takes the first path
 * that matches.
 */
import type { ComponentType } from 'react'
import { cargaPerezosa, type PantallaPerezosa } from '@/core/pantalla/cargaPerezosa.tsx'

interface RutaDelSitio {
  readonly path: string
  readonly Pantalla: PantallaPerezosa<object>
}

/** The pages that are the same for everybody: the server draws them before the client does. */
export const PAGINAS_DE_TODOS: readonly RutaDelSitio[] = [
  ruta('/', () => import('@/site/PaginaInicio.tsx')),
  ruta('/menu', () => import('@/site/PaginaMenu.tsx')),
  ruta('/producto/:id', () => import('@/site/ProductoDetalle.tsx')),
  ruta('/promociones', () => import('@/site/Promociones.tsx')),
  ruta('/nosotros', () => import('@/site/Nosotros.tsx')),
  ruta('/contacto', () => import('@/site/Contacto.tsx')),
  ruta('/privacidad', () => import('@/site/Privacidad.tsx')),
  ruta('/sucursales', () => import('@/site/Sucursales.tsx')),
  ruta('/sucursales/:estado/:sucursal', () => import('@/site/SucursalDetalle.tsx')),
  ruta('/club', () => import('@/ordering/Club.tsx')),
]

/** The pages that stand in the frame of the restaurant's public site. */
export const RUTAS_DEL_SITIO: readonly RutaDelSitio[] = [
  ...PAGINAS_DE_TODOS,
  ruta('/checkout', () => import('@/ordering/Checkout.tsx')),
  ruta('/checkout/gracias', () => import('@/ordering/CheckoutGracias.tsx')),
  ruta('/pedido/:id', () => import('@/ordering/SeguimientoPedido.tsx')),
  ruta('/mi-cuenta', () => import('@/ordering/MiCuenta.tsx')),
  ruta('/mis-pedidos', () => import('@/ordering/MisPedidos.tsx')),
  ruta('/mis-direcciones', () => import('@/ordering/MisDirecciones.tsx')),
  ruta('/baja', () => import('@/ordering/Baja.tsx')),
]

/**
 * Has to stay a function declaration: the lists above call it while the module loads, before a
 * const in this place would have its value.
 */
function ruta(path: string, importar: () => Promise<{ default: ComponentType }>): RutaDelSitio {
  return { path, Pantalla: cargaPerezosa(importar) }
}
