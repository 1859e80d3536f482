/*
 * Defines the staff's screens as labelled groups of links, each with the roles that may see it.
 * menuPorRol filters this list by role, and both the navigation and the search draw the result.
 * The same labels and paths serve as data elsewhere: a group's label is the key of its stored
 * folding choice, and an item's path is compared with the current route.
 */
import {
  Armchair,
  BookOpenText,
  BookText,
  Calculator,
  ChartColumn,
  ChefHat,
  ClipboardList,
  Clock,
  Globe,
  HandCoins,
  Headset,
  House,
  Lightbulb,
  ListChecks,
  type LucideIcon,
  Megaphone,
  Package,
  Salad,
  Settings,
  Store,
  UserRoundSearch,
  UsersRound,
  Wallet,
  Warehouse,
} from 'lucide-react'
import type { Rol } from '@/core/sesion/Rol.ts'

/**
 * Hiding an item here only removes the link; it does not by itself close the screen to a role.
 */
export interface ItemNavPos {
  /**
   * Must equal the router's pathname exactly, without query, or the entry is never marked as
   * current and its group is not held open. It is also the React key, so it may occur only once in
   * a group.
   */
  readonly path: string
  readonly label: string
  readonly icon: LucideIcon
  readonly roles: readonly Rol[]
  /** Only the person who signs in with this address (in lower case) sees the item. */
  readonly soloCorreo?: string
}

/**
 * Labels must be unique. Renaming one makes the choice stored under the old name ineffective, and
 * the group falls back to its default.
 */
export interface GrupoNavPos {
  /** Empty for the first group, which stands without a heading. */
  readonly label: string
  /**
   * Counts only where groups fold, off the phone, with nothing stored for the group, no tour open
   * and the current screen in another group.
   */
  readonly cerradoPorDefecto: boolean
  readonly items: readonly ItemNavPos[]
}

/**
 * tareasPorRol names the same two roles in its own condition, so a further administrator role has
 * to be added there too.
 */
const admins: readonly Rol[] = ['admin', 'co_admin']
/**
 * Not every other role: call_center and inversionista are absent, so they get no time clock,
 * checklists or meals, only the one screen that names them.
 */
const equipo: readonly Rol[] = ['mesero', 'cajero', 'repartidor', 'cocinero', 'sin_rol', 'encargado']

/** Every screen of the staff, in the order in which the navigation and the search show them. */
export const GRUPOS_NAV_POS: readonly GrupoNavPos[] = [
  {
    label: '',
    cerradoPorDefecto: false,
    items: [
      { path: '/pos/dashboard', label: 'Inicio', icon: House, roles: admins },
      { path: '/pos/encargado', label: 'Panel Encargado', icon: ClipboardList, roles: ['encargado'] },
    ],
  },
  {
    label: 'Operación',
    cerradoPorDefecto: false,
    items: [
      { path: '/pos/mesas', label: 'Mesas', icon: Armchair, roles: [...admins, 'mesero', 'encargado'] },
      { path: '/pos/cocina', label: 'Cocina', icon: ChefHat, roles: [...admins, 'cocinero'] },
      { path: '/pos/caja', label: 'Caja', icon: Wallet, roles: [...admins, 'cajero'] },
      { path: '/pos/call-center', label: 'Call Center', icon: Headset, roles: [...admins, 'call_center'] },
    ],
  },
  {
    label: 'Ventas y clientes',
    cerradoPorDefecto: false,
    items: [
      { path: '/pos/menu-admin', label: 'Menú y promociones', icon: BookOpenText, roles: admins },
      { path: '/pos/clientes', label: 'Clientes', icon: UserRoundSearch, roles: admins },
      { path: '/pos/notificaciones', label: 'Campañas', icon: Megaphone, roles: admins },
    ],
  },
  {
    label: 'Dinero',
    cerradoPorDefecto: false,
    items: [
      { path: '/pos/contabilidad', label: 'Contabilidad', icon: Calculator, roles: admins },
      { path: '/pos/reportes', label: 'Reportes', icon: ChartColumn, roles: admins },
      { path: '/pos/inteligencia', label: 'Inteligencia', icon: Lightbulb, roles: admins },
      {
        path: '/pos/inversionista',
        label: 'Inversionistas',
        icon: HandCoins,
        roles: [...admins, 'inversionista'],
      },
    ],
  },
  {
    label: 'Compras e insumos',
    cerradoPorDefecto: true,
    items: [
      { path: '/pos/inventario', label: 'Inventario', icon: Package, roles: admins },
      { path: '/pos/bodega', label: 'Bodega', icon: Warehouse, roles: admins },
    ],
  },
  {
    label: 'Equipo',
    cerradoPorDefecto: true,
    items: [
      { path: '/pos/usuarios', label: 'Colaboradores', icon: UsersRound, roles: admins },
      { path: '/pos/checador', label: 'Reloj Checador', icon: Clock, roles: [...admins, ...equipo] },
      { path: '/pos/checklists', label: 'Checklists', icon: ListChecks, roles: admins },
      { path: '/pos/mis-checklists', label: 'Mis checklists', icon: ListChecks, roles: equipo },
      { path: '/pos/manuales', label: 'Manuales', icon: BookText, roles: admins },
      { path: '/pos/consumo', label: 'Comida y cortesías', icon: Salad, roles: [...admins, ...equipo] },
    ],
  },
  {
    label: 'Negocio y ajustes',
    cerradoPorDefecto: true,
    items: [
      { path: '/pos/sucursales', label: 'Sucursales', icon: Store, roles: admins },
      { path: '/pos/areas-admin', label: 'Áreas de preparación', icon: ChefHat, roles: admins },
      { path: '/pos/sitio-web', label: 'Sitio web', icon: Globe, roles: admins },
      { path: '/pos/configuracion', label: 'Configuración', icon: Settings, roles: admins },
    ],
  },
]
