/*
 * Describes what the platform can do as plain data: four groups, and thirteen modules that each
 * name the group they belong to. The link goes one way, from a module's `grupo` to a group's `id`;
 * a group does not list its modules, so whoever shows them by group has to filter. Nothing is
 * worked out or changed here, and the order of both lists is the order in which they are written.
 * The tests in `contenido.test.ts` check that module ids are unique and that no group stays empty.
 */
import {
  Bike,
  Boxes,
  Building2,
  Calculator,
  ChartColumn,
  ChefHat,
  ClipboardCheck,
  CreditCard,
  Globe,
  Heart,
  LayoutGrid,
  type LucideIcon,
  Megaphone,
  Users,
} from 'lucide-react'

/**
 * The only names a group may have, so a misspelt one fails the type check in either list. The type
 * does not ask for every name to be used: a new one also needs an entry in `GRUPOS_MODULOS` and at
 * least one module, or there is nothing to show for it.
 */
type IdGrupo = 'Vender' | 'Operar' | 'Crecer' | 'Administrar'

/**
 * `id` is what the modules refer to, while `titulo` is wording for the reader, so the title can
 * change without touching a module.
 */
interface GrupoModulos {
  readonly id: IdGrupo
  readonly titulo: string
  readonly texto: string
}

interface ModuloPlataforma {
  /** Also the module's anchor on the page of all functions. */
  readonly id: string
  /**
   * The icon's component itself, not a drawn element, so that whoever shows it decides on size and
   * colour, as `PuntoFuerte` does with its own icon.
   */
  readonly icon: LucideIcon
  /**
   * Exactly one group for each module. Moving a module to another group means changing this field
   * alone, but the group it leaves must keep at least one other or the test on groups fails.
   */
  readonly grupo: IdGrupo
  readonly titulo: string
  /**
   * One sentence that has to make sense without the points below it.
   */
  readonly resumen: string
  /**
   * Between three and five short phrases in the present data, written without a full stop; the
   * type sets no limit, not even against an empty list.
   */
  readonly puntos: readonly string[]
}

/**
 * Each `id` stands here once. The type would let one be repeated or left out: a missing group is
 * caught by the test, which compares the names used by the modules with the names here, but a
 * repeated one is not, since a set counts it once.
 */
export const GRUPOS_MODULOS: readonly GrupoModulos[] = [
  {
    id: 'Vender',
    titulo: 'Vende en todos tus canales',
    texto: 'Mostrador, mesas, teléfono y sitio web, en un solo lugar.',
  },
  {
    id: 'Operar',
    titulo: 'Opera sin fricción',
    texto: 'Cocina, reparto e inventario conectados con cada venta.',
  },
  {
    id: 'Crecer',
    titulo: 'Haz que regresen',
    texto: 'Herramientas para que tus clientes vuelvan una y otra vez.',
  },
  {
    id: 'Administrar',
    titulo: 'Controla tu negocio',
    texto: 'Números claros, equipo organizado y crecimiento ordenado.',
  },
]

/**
 * The groups are mixed here: `cocina`, of Operar, stands between `mesas` and `tienda`, both of
 * Vender. Filtering by Vender gives `caja`, `mesas`, `tienda` and `callcenter`, in that order,
 * whereas starting a new heading at each change of `grupo` would repeat headings. An `id` is part
 * of an address, as in `#caja`, so renaming one breaks the links that already point to it; a title
 * can be reworded freely.
 */
export const MODULOS_PLATAFORMA: readonly ModuloPlataforma[] = [
  {
    id: 'caja',
    icon: CreditCard,
    grupo: 'Vender',
    titulo: 'Caja y punto de venta',
    resumen:
      'Cobra rápido en el mostrador, en la mesa o para llevar, y termina el turno con el corte cuadrado.',
    puntos: [
      'Efectivo, tarjeta, transferencia o un pago dividido entre varios métodos',
      'Cuentas abiertas por mesa y por cliente',
      'Apertura, retiros y corte ciego en cada turno',
      'Cancelaciones y descuentos protegidos con PIN',
      'Tickets y comandas en impresoras térmicas',
    ],
  },
  {
    id: 'mesas',
    icon: LayoutGrid,
    grupo: 'Vender',
    titulo: 'Mesas y mapa de piso',
    resumen: 'Tu salón dibujado como es: qué mesas están ocupadas, desde hace cuánto y con qué cuenta.',
    puntos: [
      'Plano por áreas: terraza, barra, salón',
      'Mesas numeradas en cada sucursal',
      'Comensales por mesa y control de su consumo',
      'El mesero toma la orden en su celular o tableta',
    ],
  },
  {
    id: 'cocina',
    icon: ChefHat,
    grupo: 'Operar',
    titulo: 'Cocina en pantalla',
    resumen: 'Adiós a las comandas de papel: cada área ve solo lo que le toca preparar.',
    puntos: [
      'Una pantalla para cada estación',
      'Tiempos de preparación con semáforo y tolerancias',
      'Una pantalla que reúne la orden completa antes de que salga',
      'Cada sucursal entra con su código de cocina, sin prestarse contraseñas',
    ],
  },
  {
    id: 'tienda',
    icon: Globe,
    grupo: 'Vender',
    titulo: 'Tienda en línea propia',
    resumen: 'Tu menú con tu marca, en tu propia dirección web y sin comisión por pedido.',
    puntos: [
      'Tu página en una dirección de Tavrix o en tu propio dominio',
      'Pedidos a domicilio y para recoger, con el horario de cada sucursal',
      'Pago con tarjeta en línea o al recibir',
      'Una página por sucursal, lista para los buscadores',
      'Tu cliente sigue su pedido en tiempo real',
    ],
  },
  {
    id: 'reparto',
    icon: Bike,
    grupo: 'Operar',
    titulo: 'Reparto a domicilio',
    resumen: 'Zonas de entrega en el mapa, el costo de envío que tú pones y cada entrega con su repartidor.',
    puntos: [
      'Zonas de cobertura dibujadas para cada sucursal',
      'La sucursal abierta más cercana toma el pedido',
      'Tu repartidor ve sus entregas en su celular, y tu cliente lo sigue en vivo',
      'Reporte de las entregas y los tiempos de cada repartidor',
    ],
  },
  {
    id: 'marketing',
    icon: Megaphone,
    grupo: 'Crecer',
    titulo: 'Campañas y promociones',
    resumen: 'Invita a tus clientes a volver con mensajes a tiempo, no con spam.',
    puntos: [
      'Campañas por correo',
      'Promociones por día y por horario',
      'Promociones a la vista en tu tienda en línea',
    ],
  },
  {
    id: 'lealtad',
    icon: Heart,
    grupo: 'Crecer',
    titulo: 'Club de lealtad',
    resumen: 'Un club con el nombre de tu restaurante, donde cada compra deja saldo a favor.',
    puntos: [
      'Tú decides cuánto saldo se gana y cuánto dura',
      'Tus clientes se inscriben en el mostrador o en línea',
      'El saldo se usa en la caja, con autorización',
    ],
  },
  {
    id: 'callcenter',
    icon: Users,
    grupo: 'Vender',
    titulo: 'Call center',
    resumen: 'Pedidos por teléfono para cualquier sucursal, desde una sola pantalla.',
    puntos: [
      'Encuentra al cliente por su teléfono y reutiliza su dirección',
      'La sucursal correcta según la cobertura',
      'Lo agotado en cada sucursal no se ofrece',
    ],
  },
  {
    id: 'inventario',
    icon: Boxes,
    grupo: 'Operar',
    titulo: 'Inventario, recetas y bodega',
    resumen: 'Ten claro cuánto cuesta cada platillo y qué se está acabando, antes de que falte.',
    puntos: [
      'Recetas y subrecetas con costo automático',
      'Cada venta descuenta insumos en su sucursal',
      'Bodega central, compras y envíos a cada sucursal',
      'Avisos de existencia mínima y consumo interno del personal',
    ],
  },
  {
    id: 'contabilidad',
    icon: Calculator,
    grupo: 'Administrar',
    titulo: 'Gastos y resultados',
    resumen: 'El estado de resultados de cada sucursal, sin esperar al contador.',
    puntos: [
      'Gastos fijos, variables y nómina',
      'Cada gasto con la foto de su comprobante',
      'Estado de resultados por mes y por sucursal',
      'Conciliación de terminales y cierres de mes',
    ],
  },
  {
    id: 'reportes',
    icon: ChartColumn,
    grupo: 'Administrar',
    titulo: 'Reportes e inteligencia',
    resumen: 'Ventas, platillos, horas pico y recomendaciones, en tiempo real.',
    puntos: [
      'El tablero del día de cada sucursal y sus comparativos',
      'Lo que más y lo que menos se vende, y el ticket promedio',
      'Por qué hay días flojos y cuántas visitas a tu sitio terminan en pedido',
      'Control del día y corte de caja ciego',
    ],
  },
  {
    id: 'equipo',
    icon: ClipboardCheck,
    grupo: 'Administrar',
    titulo: 'Equipo, checklists y checador',
    resumen: 'Cada persona con su rol, sus tareas del día y su registro de entrada.',
    puntos: [
      'Roles: admin, encargado, cajero, mesero, cocina, repartidor y call center',
      'Checklists de apertura y cierre con evidencia en foto',
      'Checador con ubicación en la sucursal',
      'Manuales internos para capacitar a tu personal',
    ],
  },
  {
    id: 'sucursales',
    icon: Building2,
    grupo: 'Administrar',
    titulo: 'Varias sucursales',
    resumen: 'Una sola cuenta para toda la cadena, y cada sucursal en su propio carril.',
    puntos: [
      'Horario, menú disponible, caja y personal por sucursal',
      'Reportes de toda la cadena o de una sola sucursal',
      'Panel por sucursal para socios e inversionistas',
    ],
  },
]
