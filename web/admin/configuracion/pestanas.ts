/*
 * Lists the tabs of the settings page with the roles that may see them, and works out where an
 * address should lead. Tabs get renamed or moved, so a `tab` from an old link can mean a tab here,
 * a tab on the site's page, or only a notice with a link. `rutaEnSitio` answers the second case;
 * `pestanaPedida` answers the others from the tabs that `pestanasVisibles` left for the role.
 */
import {
  Award,
  Bike,
  CalendarClock,
  KeyRound,
  type LucideIcon,
  Palette,
  Plug,
  ReceiptText,
} from 'lucide-react'
import type { Rol } from '@/core/sesion/Rol.ts'

const ADMIN: readonly Rol[] = ['admin']
const ADMINISTRACION: readonly Rol[] = ['admin', 'co_admin']

const POR_SUCURSAL = 'por sucursal'
const TODAS = 'todas las sucursales'

/**
 * `as const` keeps each id as a literal, from which `IdPestana` is derived, while `satisfies`
 * still checks the shape. A new tab here also needs its line in `resumenDePestana`.
 */
export const PESTANAS_CONFIGURACION = [
  {
    id: 'horario',
    etiqueta: 'Horario y cierres',
    alcance: POR_SUCURSAL,
    roles: ADMINISTRACION,
    icono: CalendarClock,
  },
  { id: 'pedidos', etiqueta: 'Pedidos en línea', alcance: POR_SUCURSAL, roles: ADMIN, icono: Bike },
  { id: 'caja', etiqueta: 'Caja', alcance: POR_SUCURSAL, roles: ADMIN, icono: KeyRound },
  { id: 'club', etiqueta: 'Programa de lealtad', alcance: TODAS, roles: ADMIN, icono: Award },
  { id: 'marca', etiqueta: 'Marca', alcance: TODAS, roles: ADMINISTRACION, icono: Palette },
  { id: 'ticket', etiqueta: 'Ticket impreso', alcance: TODAS, roles: ADMIN, icono: ReceiptText },
  { id: 'integraciones', etiqueta: 'Integraciones', alcance: TODAS, roles: ADMINISTRACION, icono: Plug },
] as const satisfies readonly {
  readonly id: string
  readonly etiqueta: string
  /** What a change applies to. */
  readonly alcance: string
  readonly roles: readonly Rol[]
  readonly icono: LucideIcon
}[]

type Pestana = (typeof PESTANAS_CONFIGURACION)[number]
export type IdPestana = Pestana['id']

export function pestanasVisibles(rol: string | null): Pestana[] {
  // `some` with `===` accepts any string or null, where `includes` would demand a `Rol`. An
  // unknown role or null sees no tabs.
  return PESTANAS_CONFIGURACION.filter(({ roles }) => roles.some((uno) => uno === rol))
}

interface AvisoMovido {
  readonly texto: string
  readonly enlace?: { readonly etiqueta: string; readonly ruta: string }
}

/** Earlier names of tabs that stand in links and bookmarks. */
const ALIAS_PESTANAS = new Map([
  ['horarios', 'horario'],
  ['canales', 'pedidos'],
])

/** Tabs that moved to the site's page, by the name that they have there. */
const PESTANAS_SITIO = new Map([
  ['contenido', 'textos'],
  ['sitio_ia', 'ia'],
  ['dominio', 'dominio'],
])

/**
 * Looked up by the name that is left after `ALIAS_PESTANAS`. The link is optional: `apariencia`
 * has no page to lead to.
 */
const AVISOS_MOVIDOS = new Map<string, AvisoMovido>([
  [
    'sitio',
    {
      texto: 'El slideshow del sitio ahora está en Menú.',
      enlace: { etiqueta: 'Ir a Menú → Slideshow', ruta: '/pos/menu-admin?tab=slideshow' },
    },
  ],
  [
    'cocina',
    {
      texto: 'Los tiempos de la pantalla de cocina ahora están en Áreas de preparación.',
      enlace: { etiqueta: 'Ir a Áreas', ruta: '/pos/areas-admin' },
    },
  ],
  [
    'whatsapp',
    {
      texto: 'Los gastos por WhatsApp ahora están en Contabilidad → Gastos.',
      enlace: { etiqueta: 'Ir a Gastos', ruta: '/pos/contabilidad?tab=expenses' },
    },
  ],
  ['apariencia', { texto: 'El modo claro u oscuro se cambia con el botón de sol/luna del encabezado.' }],
])

/** Where the address leads when its tab stands on the site's page now. */
export function rutaEnSitio(parametros: URLSearchParams): string | null {
  const tab = PESTANAS_SITIO.get(parametros.get('tab') ?? '')
  if (!tab) return null
  // A copy, so that the caller's parameters stay as they are; the other ones travel along.
  const nuevos = new URLSearchParams(parametros)
  nuevos.set('tab', tab)
  return `/pos/sitio-web?${nuevos}`
}

/** What the address asks for: one of the role's tabs, or news of where its settings went. */
export function pestanaPedida(tab: string, visibles: readonly Pestana[]) {
  // Both can be undefined: for a name nobody knows, for a tab the role may not see, and for the
  // tabs that `rutaEnSitio` handles.
  const nombre = ALIAS_PESTANAS.get(tab) ?? tab
  return { elegida: visibles.find(({ id }) => id === nombre), aviso: AVISOS_MOVIDOS.get(nombre) }
}
