/*
 * Implements `Cascaron` with a browser that runs as a process of its own and is driven through
 * `Conexion`. `listo` must have resolved and `obedecer` been called before a window or hidden page
 * is opened, else `#lanzar` throws. Rules, request handler and permission rule are kept in fields
 * and handed over at launch, so a later change does not reach a browser already running. When the
 * main window's process closes, `terminado` resolves, which releases the profile and closes hidden
 * pages.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type {
  Cascaron,
  Manejador,
  Menu,
  OpcionesDeVentana,
  PaginaOculta,
  Reglas,
  Ventana,
} from '../Cascaron.ts'
import { elegirPerfil } from '../elegirPerfil.ts'
import type { Conexion } from './Conexion.ts'
import type { Escritorio } from './Escritorio.ts'
import { type GuionesDelPuente, guionesDelPuente } from './guionesDelPuente.ts'
import { lanzar, type Navegador } from './lanzar.ts'
import { pedir } from './pedir.ts'
import { VentanaChromium } from './VentanaChromium.ts'
import { vigilar } from './vigilar.ts'

/** Browsers let a page close only what a page has opened. */
const PUEDE_CERRARSE = '--blink-settings=allowScriptsToCloseWindows=true'
/**
 * Hidden pages are launched through the same `#lanzar` as the window, so they need a title and
 * sizes too.
 */
const OCULTA: OpcionesDeVentana = {
  titulo: 'Tavrix Caja',
  ancho: 800,
  alto: 600,
  anchoMinimo: 0,
  altoMinimo: 0,
}
/**
 * Two folders above this one, `desktop`: `package.json` is read there and the screens are looked
 * for there, so moving this module moves both.
 */
const GUIONES = join(import.meta.dirname, '..', '..')

export interface OpcionesChromium {
  readonly navegador: Navegador
  readonly escritorio: Escritorio
  readonly dirDatos: string
  readonly dirCopia: string
}

interface Abierto {
  readonly conexion: Conexion
  readonly ventana: VentanaChromium
}

/** Shows the register in the browser of this computer. Only installing and updating the app is beyond it. */
export class CascaronChromium implements Cascaron {
  readonly version: string = JSON.parse(readFileSync(join(GUIONES, 'package.json'), 'utf8')).version
  readonly plataforma = process.platform
  /**
   * Makes `iniciarActualizaciones` return before it would call `cargarActualizador`, which throws
   * here.
   */
  readonly empaquetada = false
  readonly dirDatos: string
  readonly dirPantallas = GUIONES
  readonly dirCopia: string
  readonly pedir = pedir
  readonly listo: Promise<void>
  /** Resolves once the browser has ended. */
  readonly terminado: Promise<void>

  readonly #opciones: OpcionesChromium
  #perfil = ''
  #guiones: GuionesDelPuente | undefined
  #reglas: Reglas | undefined
  /**
   * Until a handler is set, null lets requests go on as they are, while the permission rule below
   * refuses everything.
   */
  #manejador: Manejador = () => null
  #permitido: (permiso: string, url: string) => boolean = () => false
  #menus: readonly Menu[] = []
  #alCerrar = () => {}
  /**
   * Made with its resolver apart, because the constructor hands out `terminado` long before
   * `crearVentana` can settle it.
   */
  readonly #fin = Promise.withResolvers<void>()
  #abierto: Abierto | undefined

  constructor(opciones: OpcionesChromium) {
    this.#opciones = opciones
    this.dirDatos = opciones.dirDatos
    this.dirCopia = opciones.dirCopia
    // `#preparar` reads `dirDatos` at once, so that must be set above. It touches `terminado` only
    // after its first await, when the next line has run.
    this.listo = this.#preparar()
    this.terminado = this.#fin.promise
  }

  async #preparar(): Promise<void> {
    const { carpeta, soltar } = await elegirPerfil(this.dirDatos)
    this.#perfil = carpeta
    void this.terminado.then(soltar)
    // Set last, so `#lanzar` needs to test only `#guiones` to know that `#perfil` is filled in as
    // well.
    this.#guiones = await guionesDelPuente()
  }

  obedecer(reglas: Reglas): void {
    this.#reglas = reglas
  }
  instalarPermisos(permitido: (permiso: string, url: string) => boolean): void {
    this.#permitido = permitido
  }
  atenderPeticiones(manejador: Manejador): void {
    this.#manejador = manejador
  }
  ponerMenu(menus: readonly Menu[]): void {
    this.#menus = menus
  }
  /** Does nothing: only a dock, as on macOS, calls an app that has no window. */
  alActivar(): void {}
  alCerrarVentanas(accion: () => void): void {
    this.#alCerrar = accion
  }
  abrirFuera(url: string): Promise<void> {
    return this.#opciones.escritorio.abrirFuera(url)
  }
  cargarActualizador(): never {
    throw new Error('Only an installed app is updated')
  }
  /**
   * Only asks the browser to close; the callbacks follow from the process's `close` event. Without
   * a window nothing happens.
   */
  salir(): void {
    this.#abierto?.conexion.enviar('Browser.close')
  }

  crearVentana(opciones: OpcionesDeVentana): Ventana {
    const { proceso, conexion, ventana } = this.#lanzar(this.#opciones.navegador, this.#perfil, opciones)
    // `destruida` is set first, so that the closing callback already sees a window that is gone.
    // That callback is read only now, so it may be registered after the window was made.
    proceso.on('close', () => {
      ventana.destruida = true
      this.#alCerrar()
      this.#fin.resolve()
    })
    this.#abierto = { conexion, ventana }
    return ventana
  }

  abrirOculta(perfil: string, url: string): PaginaOculta {
    const { argumentos = [], ...navegador } = this.#opciones.navegador
    // The extra switch is appended to the caller's arguments; spreading `navegador` alone would
    // leave the page unable to close itself.
    const oculto = { ...navegador, oculto: true, argumentos: [...argumentos, PUEDE_CERRARSE] }
    const { proceso, conexion, ventana } = this.#lanzar(oculto, perfil, OCULTA)
    ventana.cargar(url)
    // Without a window on the screen the browser outlives its last page.
    conexion.alOcurrir(() => {
      if (ventana.destruida) void conexion.enviar('Browser.close')
    })
    // Tells an ordered end from the page's own, since the exit code may be 0 in both cases.
    let cortada = false
    const cerrar = () => {
      cortada = true
      void conexion.enviar('Browser.close')
    }
    void this.terminado.then(cerrar)
    // A page that closed itself gives code 0 and true; after `cerrar`, code 0 still gives false; a
    // browser killed by a signal gives null and so false.
    return {
      cerrada: new Promise((resolver) => proceso.on('close', (codigo) => resolver(codigo === 0 && !cortada))),
      cerrar,
    }
  }

  #lanzar(navegador: Navegador, perfil: string, opciones: OpcionesDeVentana) {
    if (!this.#reglas || !this.#guiones) throw new Error('A window needs rules first')
    // No await may come between this and `vigilar`: `Conexion` keeps no events for listeners that
    // are added later.
    const { proceso, conexion } = lanzar(navegador, perfil, opciones)
    const ventana = new VentanaChromium(conexion.sesion(), this.#opciones.escritorio)
    // Without a listener, Node would throw this error and end the whole app.
    proceso.on('error', (causa) => console.error('[caja] No se pudo abrir el navegador:', causa.message))
    vigilar({
      conexion,
      ventana,
      reglas: this.#reglas,
      manejador: this.#manejador,
      permitido: this.#permitido,
      guiones: this.#guiones,
    })
    return { proceso, conexion, ventana }
  }

  /** The line to the browser, for whoever drives its pages as well. */
  get conexion(): Conexion {
    // Hidden pages never set `#abierto`, so this is the main window's line even while they run.
    if (!this.#abierto) throw new Error('There is no window yet')
    return this.#abierto.conexion
  }

  /** A plain browser has no menu of ours: its entries are chosen by their texts. */
  get menu(): readonly string[] {
    return this.#entradas().map(({ texto }) => texto)
  }

  /**
   * The first entry with this text wins when two share it. Before there is a window, the three
   * entries that act on it do nothing.
   */
  elegir(texto: string): void {
    const ventana = this.#abierto?.ventana
    const entrada = this.#entradas().find((una) => una.texto === texto)
    if (!entrada) throw new Error(`The menu has no entry "${texto}"`)
    const propias = {
      recargar: () => ventana?.recargar(),
      pantallaCompleta: () => ventana?.alternarPantallaCompleta(),
      herramientas: () => ventana?.abrirHerramientas(),
      salir: () => this.salir(),
    }
    if (entrada.tipo === 'accion') entrada.alElegir()
    else propias[entrada.tipo]()
  }

  /**
   * Flattens the menus into what can be chosen: an `edicion` menu followed by one with an action,
   * a separator and `salir` gives two entries. `menu` and `elegir` both use it, so every text
   * listed can be chosen.
   */
  #entradas() {
    return this.#menus.flatMap(({ entradas }) =>
      entradas === 'edicion' ? [] : entradas.filter((entrada) => entrada.tipo !== 'separador'),
    )
  }
}
