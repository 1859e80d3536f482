import type { Actualizador } from '../actualizaciones/Actualizador.ts'
import type { Noticias } from '../puente/Mensajes.ts'
import type { MostrarCuadro } from '../sistema/CuadroMensaje.ts'

/**
 * The program that shows pages in a window: all that the register asks of it. What an adapter cannot decide by itself
 * it asks of the `Reglas`, and obeys them.
 */
export interface Cascaron {
  readonly version: string
  readonly plataforma: NodeJS.Platform
  readonly empaquetada: boolean
  /** The folder of this person on this computer, in which the register keeps what must stay. */
  readonly dirDatos: string
  /** Where the app's own screens lie, `setup` and `sin-conexion`. */
  readonly dirPantallas: string
  /** The client that came with the app. */
  readonly dirCopia: string
  /** To be called before everything else, so that no page is ever without rules. */
  obedecer(reglas: Reglas): void
  readonly listo: Promise<void>
  alActivar(accion: () => void): void
  alCerrarVentanas(accion: () => void): void
  salir(): void

  crearVentana(opciones: OpcionesDeVentana): Ventana
  /** Opens a page that nobody sees, on another browser folder than the window's. It ends with the window at the latest. */
  abrirOculta(perfil: string, url: string): PaginaOculta
  ponerMenu(menus: readonly Menu[]): void
  /**
   * Pages get or miss a permission by this rule, and no person is asked. `url` is the page; empty when it is not known.
   */
  instalarPermisos(permitido: (permiso: string, url: string) => boolean): void
  /** Sends every `https` request of all pages and their service workers through `manejador`. */
  atenderPeticiones(manejador: Manejador): void
  readonly pedir: Pedir
  abrirFuera(url: string): Promise<void>
  cargarActualizador(): Actualizador
}

/** The answer counts as coming from the origin that was asked. Null lets the request go on as it is. */
export type Manejador = (peticion: Request) => Promise<Response> | null

/**
 * Asks the network straight, past the handler. A redirect is an answer like any other: followed here, its content would
 * count as the first address's.
 */
export type Pedir = (peticion: Request, opciones?: { readonly signal?: AbortSignal }) => Promise<Response>

export interface OpcionesDeVentana {
  readonly titulo: string
  readonly ancho: number
  readonly alto: number
  readonly anchoMinimo: number
  readonly altoMinimo: number
}

export interface Ventana {
  readonly destruida: boolean
  cargar(url: string): void
  /** One of the app's own screens, by its path on this computer. */
  cargarPantalla(ruta: string, parametros: Readonly<Record<string, string>>): void
  recargar(): void
  enviar<Nombre extends keyof Noticias>(nombre: Nombre, noticia: Noticias[Nombre]): void
  alFallarCarga(oyente: (fallo: FalloDeCarga) => void): void
  alCargar(oyente: () => void): void
  /** Names of the printers installed on this computer. */
  impresoras(): Promise<readonly string[]>
  readonly preguntar: MostrarCuadro
  guardarComo(opciones: GuardarComo): Promise<string | null>
}

export interface PaginaOculta {
  /** Resolves once its folder is free again: with true when the page has closed itself. */
  readonly cerrada: Promise<boolean>
  cerrar(): void
}

export interface FalloDeCarga {
  readonly url: string
  readonly esMarcoPrincipal: boolean
  /** Whether it was given up because another navigation took its place. */
  readonly abortada: boolean
}

export interface GuardarComo {
  readonly titulo: string
  readonly nombre: string
  readonly filtro: { readonly nombre: string; readonly extensiones: readonly string[] }
}

export interface Menu {
  readonly texto: string
  /** The standard menu for editing text, or entries of our own. */
  readonly entradas: 'edicion' | readonly EntradaDeMenu[]
}

export type EntradaDeMenu =
  | { readonly tipo: 'separador' }
  | { readonly tipo: 'accion'; readonly texto: string; readonly alElegir: () => void }
  /** What every desktop shell brings along, under a text of our own. */
  | {
      readonly tipo: 'recargar' | 'pantallaCompleta' | 'herramientas' | 'salir'
      readonly texto: string
    }

/** Who sends a message, as the shell itself sees it. A page says nothing about itself that counts. */
export interface Remitente {
  readonly ventana: Ventana | null
  readonly esMarcoPrincipal: boolean
  /** The frame's current address; empty when the frame is gone. */
  readonly url: string
}

export interface Reglas {
  /** Whether developer tools may be opened; if not, they close at once. */
  readonly herramientas: boolean
  /** Whether a page may open this address in a new window, which then gets no bridge. */
  ventanaNueva(url: string, quienAbre: string): boolean
  /**
   * Whether a page may lead its window to this address. If not, a window that is still empty closes: it was opened for
   * this alone.
   */
  navegacion(url: string): boolean
  /** Whether a server may redirect a window to this address. */
  redireccion(url: string): boolean
  /** Answers what a page's bridge asks before the page begins. The page stands still until then. */
  pregunta(remitente: Remitente): unknown
  peticion(nombre: string, argumentos: readonly unknown[], remitente: Remitente): Promise<unknown>
  aviso(nombre: string, argumentos: readonly unknown[], remitente: Remitente): void
}
