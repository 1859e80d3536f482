/*
 * Holds the script of the guided tour: the ordered steps, each with its icon, texts and the place
 * it points at. The panel walks the list by index, and the scene draws the entry it is given, so
 * adding, removing or reordering steps needs no change in the step counter or the progress bars.
 * Position carries meaning, though, because the scene treats the first and last entries
 * differently.
 */
import {
  Armchair,
  BookOpenText,
  ChartColumn,
  ChefHat,
  CircleUserRound,
  Hand,
  House,
  type LucideIcon,
  PartyPopper,
  Search,
  Settings,
  Store,
  UsersRound,
  Wallet,
} from 'lucide-react'

/** What a step points at; an anchor that is not on the screen makes the tour pass over its step. */
export type ObjetivoDePaso =
  | { readonly en: 'pagina' }
  | { readonly en: 'navegacion'; readonly ruta: string }
  | { readonly en: 'encabezado'; readonly ancla: 'buscador' | 'sucursal' | 'perfil' }

/**
 * One card of the tour. titulo also serves as the React key of the progress bars, so two steps
 * must not share one.
 */
export interface PasoRecorrido {
  /**
   * Besides the place to light, the kind matters to the text: a step in navegacion gets an extra
   * line about the menu when the navigation bar is not shown.
   */
  readonly objetivo: ObjetivoDePaso
  readonly icono: LucideIcon
  readonly titulo: string
  readonly texto: string
}

/**
 * For steps about the panel as a whole; it names neither a route nor an anchor.
 */
const pagina: ObjetivoDePaso = { en: 'pagina' }
/**
 * Builds the target for a step about one screen, identified by the route of its navigation entry.
 */
const pantalla = (ruta: string): ObjetivoDePaso => ({ en: 'navegacion', ruta })

/** Left out on a phone, which has no such keys. */
export const FRASE_ATAJO = ' Atajo: ⌘K o Ctrl K.'

/**
 * The first entry gets the buttons to start or decline, and the last gets the finish button and
 * the link to the public site, so a step added after the closing one would take both over. The
 * first entry has no anchor that could be missing, which gives a backward pass over absent targets
 * a place to stop. The search step inserts FRASE_ATAJO instead of spelling it out, because the
 * scene removes exactly that string; a reworded copy in the text would remain on phones. The test
 * finds the first step by its title.
 */
export const PASOS_RECORRIDO: readonly PasoRecorrido[] = [
  {
    objetivo: pagina,
    icono: Hand,
    titulo: '¡Bienvenido a tu panel!',
    texto:
      'Te enseño en un minuto dónde está todo. Puedes salir cuando quieras y repetirlo después desde tu perfil.',
  },
  {
    objetivo: pantalla('/pos/dashboard'),
    icono: House,
    titulo: 'Inicio',
    texto: 'Tu resumen del día: ventas, ganancia del mes, cuentas cobradas y lo que necesita tu atención.',
  },
  {
    objetivo: pantalla('/pos/mesas'),
    icono: Armchair,
    titulo: 'Mesas',
    texto:
      'Agrega tus mesas, abre cuentas y envía las órdenes a cocina. Tus meseros lo usan desde el celular.',
  },
  {
    objetivo: pantalla('/pos/cocina'),
    icono: ChefHat,
    titulo: 'Cocina',
    texto: 'Las comandas llegan aquí al instante, separadas por estación y con tiempos de preparación.',
  },
  {
    objetivo: pantalla('/pos/caja'),
    icono: Wallet,
    titulo: 'Caja',
    texto:
      'Abre la caja con tu fondo, cobra en efectivo, tarjeta o pago dividido y haz tu corte al cerrar el turno.',
  },
  {
    objetivo: pantalla('/pos/menu-admin'),
    icono: BookOpenText,
    titulo: 'Menú y promociones',
    texto:
      'Agrega platillos con foto y precio, arma promociones y apaga lo que se agote. Se refleja en tu tienda en línea.',
  },
  {
    objetivo: pantalla('/pos/reportes'),
    icono: ChartColumn,
    titulo: 'Reportes',
    texto:
      'Ventas por día, por platillo y por forma de pago, y de dónde vinieron tus pedidos: sucursal, teléfono o sitio web.',
  },
  {
    objetivo: pantalla('/pos/usuarios'),
    icono: UsersRound,
    titulo: 'Colaboradores',
    texto: 'Da de alta a tu equipo. Cada persona entra con su correo y solo ve lo que le toca según su rol.',
  },
  {
    objetivo: pantalla('/pos/configuracion'),
    icono: Settings,
    titulo: 'Configuración',
    texto:
      'Tu marca, horarios, pedidos a domicilio y para recoger, y las integraciones: WhatsApp, pagos con tarjeta e impresoras.',
  },
  {
    objetivo: { en: 'encabezado', ancla: 'buscador' },
    icono: Search,
    titulo: 'Buscador',
    texto: `¿No encuentras algo? Escribe lo que quieres hacer, por ejemplo "corte de caja" o "apagar platillo".${FRASE_ATAJO}`,
  },
  {
    objetivo: { en: 'encabezado', ancla: 'sucursal' },
    icono: Store,
    titulo: 'Sucursales',
    texto:
      'Si tienes varias sucursales, aquí cambias entre ellas. Cada una tiene su caja, su menú disponible y su equipo.',
  },
  {
    objetivo: { en: 'encabezado', ancla: 'perfil' },
    icono: CircleUserRound,
    titulo: 'Tu perfil',
    texto:
      'Tu cuenta, la configuración y la opción "Ver recorrido del panel" para repetir esta guía cuando quieras.',
  },
  {
    objetivo: pagina,
    icono: PartyPopper,
    titulo: '¡Listo para vender!',
    texto: 'Ya tienes todo a la mano. Tu tienda en línea está publicada: compártela con tus clientes.',
  },
]
