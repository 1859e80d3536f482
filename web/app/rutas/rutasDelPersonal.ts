import { type ComponentType, Fragment, type ReactNode } from 'react'
import { OnboardingGate } from '@/app/rutas/OnboardingGate.tsx'
import { cargaPerezosa, type PantallaPerezosa } from '@/core/pantalla/cargaPerezosa.tsx'
import type { Rol } from '@/core/sesion/Rol.ts'

interface RutaDelPersonal {
  readonly path: string
  /** Who may open the screen; null where nobody needs to have signed in. */
  readonly roles: readonly Rol[] | null
  readonly Pantalla: PantallaPerezosa<object>
  /** A component between the guard and the screen, which may show something else first. */
  readonly Antesala: ComponentType<{ children: ReactNode }>
  /** Whether it serves all branches alike, whichever the person works in. */
  readonly paraTodas: boolean
  /** Whether the administration finds closed branches there: to settle something, or to read it back. */
  readonly conCerradas: boolean
  /** Whether somebody whose branch has closed, or who was taken out of it, still has something to do there. */
  readonly sinSucursal: boolean
}

const ADMINISTRACION: readonly Rol[] = ['admin', 'co_admin']
const EN_SUCURSAL: readonly Rol[] = [
  ...ADMINISTRACION,
  'encargado',
  'cajero',
  'mesero',
  'cocinero',
  'repartidor',
  'sin_rol',
]

/** The staff's screens and who may open each. */
export const RUTAS_DEL_PERSONAL: readonly RutaDelPersonal[] = [
  ruta('/pos', null, () => import('@/core/sesion/Login.tsx')),
  ruta('/pos/dashboard', ADMINISTRACION, () => import('@/reports/Dashboard.tsx'), {
    Antesala: OnboardingGate,
    conCerradas: true,
  }),
  ruta('/pos/caja', [...ADMINISTRACION, 'cajero'], () => import('@/pos/Caja.tsx')),
  // The cash-register app opens it by itself, where nobody sees it.
  ruta(
    '/pos/por-subir',
    [...ADMINISTRACION, 'encargado', 'cajero', 'mesero'],
    () => import('@/pos/PorSubir.tsx'),
  ),
  ruta('/pos/consumo', [...EN_SUCURSAL, 'call_center'], () => import('@/pos/ConsumoInterno.tsx')),
  ruta('/pos/mesas', [...ADMINISTRACION, 'mesero', 'encargado'], () => import('@/service/Mesas.tsx')),
  ruta('/pos/call-center', [...ADMINISTRACION, 'call_center'], () => import('@/service/CallCenter.tsx'), {
    paraTodas: true,
  }),
  ruta('/pos/repartidor', ['repartidor'], () => import('@/service/Repartidor.tsx')),
  // A kitchen screen hangs on the wall without anybody signed in; it proves its device instead.
  ruta('/pos/cocina', null, () => import('@/kitchen/Cocina.tsx')),
  ruta('/pos/areas-admin', ADMINISTRACION, () => import('@/kitchen/AreasAdmin.tsx')),
  ruta('/pos/menu-admin', ADMINISTRACION, () => import('@/menu/MenuAdmin.tsx')),
  ruta('/pos/inventario', ADMINISTRACION, () => import('@/inventory/Inventario.tsx'), { conCerradas: true }),
  ruta('/pos/bodega', ADMINISTRACION, () => import('@/inventory/Bodega.tsx')),
  ruta('/pos/encargado', ['encargado'], () => import('@/inventory/Encargado.tsx')),
  ruta('/pos/clientes', ADMINISTRACION, () => import('@/ordering/Clientes.tsx')),
  ruta('/pos/notificaciones', ADMINISTRACION, () => import('@/ordering/PushPromos.tsx')),
  ruta('/pos/usuarios', ADMINISTRACION, () => import('@/admin/Usuarios.tsx')),
  ruta('/pos/sucursales', ADMINISTRACION, () => import('@/admin/SucursalesAdmin.tsx')),
  ruta('/pos/configuracion', ADMINISTRACION, () => import('@/admin/Configuracion.tsx')),
  ruta('/pos/manuales', ADMINISTRACION, () => import('@/admin/Manuales.tsx')),
  ruta('/pos/checklists', ADMINISTRACION, () => import('@/admin/Checklists.tsx')),
  ruta('/pos/mis-checklists', EN_SUCURSAL, () => import('@/admin/MisChecklists.tsx')),
  ruta('/pos/checador', EN_SUCURSAL, () => import('@/admin/Checador.tsx'), { sinSucursal: true }),
  ruta('/pos/contabilidad', ADMINISTRACION, () => import('@/finance/Contabilidad.tsx'), {
    conCerradas: true,
  }),
  ruta(
    '/pos/inversionista',
    [...ADMINISTRACION, 'inversionista'],
    () => import('@/finance/Inversionista.tsx'),
  ),
  ruta('/pos/reportes', ADMINISTRACION, () => import('@/reports/Reportes.tsx'), { conCerradas: true }),
  ruta('/pos/inteligencia', ADMINISTRACION, () => import('@/reports/Inteligencia.tsx'), {
    conCerradas: true,
  }),
  ruta('/pos/sitio-web', ADMINISTRACION, () => import('@/builder/SitioWeb.tsx')),
  ruta('/pos/bienvenida', ['admin'], () => import('@/platform/Bienvenida.tsx')),
]

function ruta(
  path: string,
  roles: readonly Rol[] | null,
  importar: () => Promise<{ default: ComponentType }>,
  {
    Antesala = Fragment,
    paraTodas = false,
    conCerradas = false,
    sinSucursal = false,
  }: Partial<Pick<RutaDelPersonal, 'Antesala' | 'paraTodas' | 'conCerradas' | 'sinSucursal'>> = {},
): RutaDelPersonal {
  return { path, roles, Pantalla: cargaPerezosa(importar), Antesala, paraTodas, conCerradas, sinSucursal }
}
