/*
 * Holds the tasks that the search offers beside the plain screens, and picks those that a role may
 * see. A task is a link to a screen with a label and extra words; the search dialog joins label
 * and words into one text and matches the typed words against it. Only admin and co_admin get
 * tasks at all, and some tasks are kept for admin alone. The filter keeps the order of the list,
 * which the tests rely on.
 */
import type { Rol } from '@/core/sesion/Rol.ts'

/**
 * Nothing here checks that a path exists or that its tab is known, so a renamed screen or tab has
 * to be changed here as well.
 */
interface TareaBuscador {
  /**
   * Shown to the person and searched together with palabras, so words of the label need no
   * repetition there. Tasks with the same path need different labels, because the dialog builds
   * its React key from both.
   */
  readonly label: string
  /** A screen, often with the tab that it opens on. */
  readonly path: string
  /** Other words that people type for it, without accents. */
  readonly palabras: string
  /** Absent: every administrator. */
  readonly roles?: readonly Rol[]
}

/**
 * Marks a task that co_admin must not see. It governs only what the search lists, not access to
 * the screen itself.
 */
const soloAdmin: readonly Rol[] = ['admin']

/**
 * All typed words must occur in a single task's label and palabras taken together. "luz pago"
 * therefore finds "Registrar pagos de gastos fijos", which holds both, but not "Gastos fijos",
 * which has "luz" and no "pago". Where two tasks lead to the same screen, these words are what
 * tells them apart.
 */
export const TAREAS_BUSCADOR: readonly TareaBuscador[] = [
  {
    label: 'Registrar o revisar gastos',
    path: '/pos/contabilidad?tab=expenses',
    palabras: 'nuevo gasto ticket compra',
  },
  {
    label: 'Ver ganancia del periodo',
    path: '/pos/contabilidad',
    palabras: 'resultados utilidad estado',
  },
  {
    label: 'Cierre de mes y reparto a socios',
    path: '/pos/contabilidad?tab=reparto',
    palabras: 'socios utilidades aguinaldo provisiones iva isr',
  },
  {
    label: 'Nómina',
    path: '/pos/contabilidad?tab=payroll',
    palabras: 'sueldos pagos colaboradores',
  },
  {
    label: 'Gastos fijos',
    path: '/pos/contabilidad?tab=fixed',
    palabras: 'renta luz agua telmex',
  },
  {
    label: 'Comparar gastos con la tarjeta Mercado Pago',
    path: '/pos/contabilidad?tab=expenses&vista=tarjeta',
    palabras: 'cargos compras conciliar',
  },
  {
    label: 'Conciliar terminal',
    path: '/pos/contabilidad?tab=terminal',
    palabras: 'mercado pago point tarjeta',
  },
  {
    label: 'Apagar o editar platillos',
    path: '/pos/menu-admin?tab=products',
    palabras: 'producto precio disponible agotado',
  },
  {
    label: 'Promociones',
    path: '/pos/menu-admin?tab=promotions',
    palabras: '3x2 descuento cupon',
  },
  {
    label: 'Cerrar un día o cambiar horario',
    path: '/pos/configuracion?tab=horario',
    palabras: 'cierre festivo horario',
  },
  {
    label: 'Encender domicilio, recoger o pedidos en línea',
    path: '/pos/configuracion?tab=pedidos',
    palabras: 'apagar pickup sitio envio',
    roles: soloAdmin,
  },
  {
    label: 'Costo de envío y pedido mínimo',
    path: '/pos/configuracion?tab=pedidos',
    palabras: 'domicilio envio minimo cargo',
    roles: soloAdmin,
  },
  {
    label: 'Reglas del programa de lealtad',
    path: '/pos/configuracion?tab=club',
    palabras: 'cashback dias dobles oro bono saldo',
    roles: soloAdmin,
  },
  {
    label: 'Logo, colores y datos de contacto',
    path: '/pos/configuracion?tab=marca',
    palabras: 'marca nombre favicon whatsapp ticket pie moneda iva zona horaria',
  },
  {
    label: 'Editar el diseño del sitio web',
    path: '/pos/sitio-web',
    palabras: 'editor visual plantilla portada hero fondo foto secciones colores tema publicar pagina web',
  },
  {
    label: 'Crear el sitio web con IA',
    path: '/pos/sitio-web?tab=ia',
    palabras: 'inteligencia artificial generar sitio',
  },
  {
    label: 'Conectar mi dominio (www)',
    path: '/pos/sitio-web?tab=dominio',
    palabras: 'dominio propio www hostinger godaddy dns',
    roles: soloAdmin,
  },
  {
    label: 'Textos del sitio: nosotros, privacidad, preguntas',
    path: '/pos/sitio-web?tab=textos',
    palabras: 'faq seo aviso historia portada',
  },
  {
    label: 'Conectar Stripe, correo o SMS',
    path: '/pos/configuracion?tab=integraciones',
    palabras: 'integraciones mercado pago resend pixel google codigo cocina api key',
  },
  {
    label: 'Slideshow del sitio',
    path: '/pos/menu-admin?tab=slideshow',
    palabras: 'banners imagenes promociones',
    roles: soloAdmin,
  },
  {
    label: 'Tiempos de la pantalla de cocina',
    path: '/pos/areas-admin',
    palabras: 'amarillo rojo minutos comanda tolerancia',
  },
  {
    label: 'Platillos por área de cocina',
    path: '/pos/areas-admin',
    palabras: 'pantalla sushi barra bebidas empanizados',
  },
  {
    label: 'Registrar pagos reales de nómina',
    path: '/pos/contabilidad?tab=payroll',
    palabras: 'pago sueldo',
  },
  {
    label: 'Registrar pagos de gastos fijos',
    path: '/pos/contabilidad?tab=fixed',
    palabras: 'renta luz agua pago',
  },
  { label: 'Zonas de reparto', path: '/pos/sucursales', palabras: 'domicilio envio mapa' },
  { label: 'Ventas por producto', path: '/pos/reportes?tab=productos', palabras: 'mas vendidos platillos' },
  {
    label: 'Cortes de caja',
    path: '/pos/reportes?tab=caja',
    palabras: 'diferencia faltante sobrante arqueo',
  },
  { label: 'Tiempos de cocina', path: '/pos/reportes?tab=tiempos', palabras: 'demora preparacion' },
  { label: 'Reporte de domicilios', path: '/pos/reportes?tab=delivery', palabras: 'repartidor entregas' },
  {
    label: 'Asistencia del equipo',
    path: '/pos/reportes?tab=asistencia',
    palabras: 'entradas salidas retardos',
  },
  { label: 'Descansos del equipo', path: '/pos/usuarios?tab=rest-days', palabras: 'dia libre' },
  { label: 'Ingredientes', path: '/pos/inventario', palabras: 'insumos existencias stock' },
  { label: 'Proveedores', path: '/pos/inventario?tab=proveedores', palabras: 'compras' },
  { label: 'Envíos a sucursal', path: '/pos/bodega?tab=envio', palabras: 'traspaso bodega' },
]

/**
 * Gives an empty list for null, undefined and every role but the two administrators, so naming
 * another role in a task's roles would not make it appear for that role.
 */
export function tareasPorRol(role: string | null | undefined): TareaBuscador[] {
  // This return also narrows role from a plain string to the two literals, without which
  // roles.includes would not accept it below.
  if (role !== 'admin' && role !== 'co_admin') return []
  // A task without roles passes for both administrators. For co_admin, a task with soloAdmin fails
  // the second test and drops out.
  return TAREAS_BUSCADOR.filter(({ roles }) => !roles || roles.includes(role))
}
