/*
 * Holds the guides as plain data, and picks from one the steps that suit a visitor. A step's
 * objetivo is matched against the data-tour attribute of an element on the page named by ruta;
 * without objetivo the card stands in the middle of the window. The ruta "producto" is not a path
 * but stands for the page of the dish that the guide pointed at, so a platillo step has to come
 * before such steps. An optional step is dropped when its element is not found in time, whereas
 * omitir decides from the cart and the session before anything is searched for.
 */
import {
  ArrowLeft,
  BadgePercent,
  Beef,
  Bike,
  BookmarkCheck,
  House,
  ListChecks,
  MapPin,
  MapPinPlus,
  Megaphone,
  NotebookPen,
  PartyPopper,
  Pointer,
  Route,
  ShoppingBag,
  UtensilsCrossed,
} from 'lucide-react'
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import type { ContextoGuia, Guia } from '@/site/guia/Guia.ts'
import { EVENTO_GUIA_DOMICILIO } from '@/site/guia/guiaEnCurso.ts'

/**
 * Leaves out the checkout steps while the cart is empty.
 */
const sinCarrito = ({ carrito }: ContextoGuia) => carrito === 0
/**
 * Runs again at every search attempt, about each 100 ms until the element is found, because the
 * checkout may not be listening yet at the first one. Whoever handles the event must therefore
 * bear repeats.
 */
const pedirDomicilio = () => void window.dispatchEvent(new Event(EVENTO_GUIA_DOMICILIO))

/** In the order in which the visitor is offered them. */
export const GUIAS: readonly Guia[] = [
  {
    icono: ShoppingBag,
    titulo: 'Cómo ordenar',
    texto: 'Tu primer pedido paso a paso.',
    guia: [
      {
        id: 'promos',
        ruta: '/menu',
        objetivo: 'promos',
        opcional: true,
        icono: Megaphone,
        titulo: 'Promos del día',
        texto: 'Aquí ves las promociones y novedades del momento.',
      },
      {
        id: 'promo-hoy',
        ruta: '/menu',
        objetivo: 'promo-hoy',
        opcional: true,
        icono: BadgePercent,
        titulo: 'Hoy hay promo',
        texto: 'Estos platillos entran en la promoción de hoy. Se aplica sola al pedir.',
      },
      {
        id: 'categorias',
        ruta: '/menu',
        objetivo: 'categorias',
        icono: UtensilsCrossed,
        titulo: 'Explora el menú',
        texto: 'Toca una sección para ir directo a ella.',
      },
      {
        id: 'platillo',
        ruta: '/menu',
        objetivo: 'platillo',
        icono: Pointer,
        titulo: 'Toca un platillo',
        texto: 'Se abre con su foto, su precio y sus opciones.',
      },
      {
        id: 'volver',
        ruta: 'producto',
        objetivo: 'volver',
        icono: ArrowLeft,
        titulo: 'Regresa cuando quieras',
        texto: 'Con la flecha vuelves al menú.',
      },
      {
        id: 'proteina',
        ruta: 'producto',
        objetivo: 'proteina',
        opcional: true,
        icono: Beef,
        titulo: 'Elige tu proteína',
        texto: 'Algunos platillos la llevan a tu gusto, y el precio cambia con ella.',
      },
      {
        id: 'nota',
        ruta: 'producto',
        objetivo: 'nota',
        icono: NotebookPen,
        titulo: 'Nota para la cocina',
        texto: '¿Sin cebolla? ¿Bien dorado? Escríbelo aquí.',
      },
      {
        id: 'agregar',
        ruta: 'producto',
        objetivo: 'agregar',
        icono: ShoppingBag,
        titulo: 'A tu pedido',
        texto: 'Agrégalo y sigue eligiendo lo que se te antoje.',
      },
      {
        id: 'carrito',
        objetivo: 'carrito',
        icono: ShoppingBag,
        titulo: 'Tu carrito',
        // Worked out when the card is drawn, so it follows the cart in the context that the card
        // is given.
        texto: ({ carrito }) =>
          carrito > 0
            ? 'Aquí está lo que llevas. Ábrelo para revisarlo y continuar con tu pedido.'
            : 'Aquí se junta todo lo que agregues.',
      },
      {
        id: 'tipo',
        ruta: '/checkout',
        objetivo: 'tipo',
        omitir: sinCarrito,
        icono: Bike,
        titulo: '¿Cómo lo quieres?',
        // Asked when the card is drawn, not when this module loads. The choice is named only if
        // both ways are offered; with just one of them the neutral sentence shows.
        texto: () =>
          seOfrece('domicilio') && seOfrece('recoger')
            ? 'A domicilio o para recoger en sucursal: tú decides.'
            : 'Aquí eliges cómo recibir tu pedido.',
      },
      {
        id: 'confirmar',
        ruta: '/checkout',
        objetivo: 'confirmar',
        omitir: sinCarrito,
        icono: ListChecks,
        titulo: 'Casi listo',
        texto: 'Revisa tu pedido, elige cómo pagar y confirma.',
      },
      {
        id: 'fin',
        icono: PartyPopper,
        titulo: '¡Listo para pedir!',
        texto: 'Si se te olvida algo, el botón de ayuda te trae de vuelta esta guía.',
      },
    ],
  },
  {
    deDomicilio: true,
    icono: MapPin,
    titulo: 'Cómo agregar tu dirección',
    texto: 'Para que tu pedido llegue directo a tu puerta.',
    guia: [
      {
        id: 'd-tipo',
        ruta: '/checkout',
        objetivo: 'tipo',
        omitir: sinCarrito,
        alEntrar: pedirDomicilio,
        icono: Bike,
        titulo: 'Elige A domicilio',
        texto: 'Toca A domicilio para que te lo llevemos.',
      },
      {
        id: 'd-direccion',
        ruta: '/checkout',
        objetivo: 'direccion',
        omitir: sinCarrito,
        alEntrar: pedirDomicilio,
        icono: House,
        titulo: 'Escribe tu dirección',
        texto: 'Pon calle, número y colonia, y elige una de las sugerencias.',
      },
      {
        id: 'd-agregar',
        ruta: '/mis-direcciones',
        objetivo: 'agregar-direccion',
        // This step and the next share out the visitors with an empty cart: with a session they
        // are sent to their addresses, without one they are told that the address comes at the
        // end. With something in the cart both drop out, and the two checkout steps above take
        // their place.
        omitir: ({ carrito, sesion }) => carrito > 0 || !sesion,
        icono: MapPinPlus,
        titulo: 'Agrega tu dirección',
        texto: 'Toca el botón de agregar, escríbela y elige una de las sugerencias.',
      },
      {
        id: 'd-al-final',
        // The same test as in the step before with the session turned round, so the two can never
        // show in the same guide. Change them together.
        omitir: ({ carrito, sesion }) => carrito > 0 || sesion,
        icono: Route,
        titulo: 'Tu dirección va al final',
        texto: 'Elige primero tus platillos. Te la pedimos al terminar tu pedido.',
      },
      {
        id: 'd-pin',
        icono: MapPin,
        titulo: 'Ajusta el pin',
        texto: 'Arrastra el pin del mapa hasta tu puerta exacta.',
      },
      {
        id: 'd-guardada',
        // Promises a saved address, which is tied to having an account, so it needs a session but
        // not a cart.
        omitir: ({ sesion }) => !sesion,
        icono: BookmarkCheck,
        titulo: 'Queda guardada',
        texto: 'Con tu cuenta, la próxima vez solo la eliges.',
      },
    ],
  },
]

/**
 * A step without omitir stays. The order is kept, and so are the step objects themselves: taking
 * out a step later and restarting the search both compare steps by identity, so copying them here
 * would matter. The context counts as it is at the time of the call.
 */
export function pasosDe({ guia }: Guia, contexto: ContextoGuia): Guia['guia'] {
  return guia.filter(({ omitir }) => !omitir?.(contexto))
}
