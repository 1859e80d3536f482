/*
 * Plays the shell and its window for tests by recording calls instead of acting on them. What the
 * app registers, such as rules, menus, the request handler and load listeners, is kept in fields,
 * so that a test can call it as the shell would. There is one window, handed out by every call of
 * `crearVentana`, so a test can reach it before the app asks for it.
 */
import { join } from 'node:path'
import { vi } from 'vitest'
import type {
  Cascaron,
  FalloDeCarga,
  Manejador,
  Menu,
  PaginaOculta,
  Reglas,
  Ventana,
} from '../cascaron/Cascaron.ts'

/** A window that remembers what it was told to show. */
export class VentanaDePruebas implements Ventana {
  destruida = false
  /**
   * Addresses, screens and reloads share this list, so a test sees their order too.
   */
  readonly mostradas: string[] = []
  readonly noticias: unknown[] = []
  readonly preguntar = vi.fn(async () => 1)
  readonly guardarComo = vi.fn(async (): Promise<string | null> => null)
  readonly impresoras = vi.fn(async () => ['Tickets'])
  /**
   * Does nothing until `alFallarCarga` puts the app's listener here; a test then calls it to play
   * a failed load.
   */
  fallar: (fallo: FalloDeCarga) => void = () => {}
  terminarDeCargar = () => {}

  cargar(url: string): void {
    this.mostradas.push(url)
  }
  cargarPantalla(ruta: string, parametros: Readonly<Record<string, string>>): void {
    // The route `a.html` with `{ x: '1' }` is kept as `a.html?x=1`; without parameters the
    // question mark stays.
    this.mostradas.push(`${ruta}?${new URLSearchParams(parametros)}`)
  }
  recargar(): void {
    this.mostradas.push('recargar')
  }
  enviar(nombre: string, noticia: unknown): void {
    this.noticias.push([nombre, noticia])
  }
  alFallarCarga(oyente: (fallo: FalloDeCarga) => void): void {
    this.fallar = oyente
  }
  alCargar(oyente: () => void): void {
    this.terminarDeCargar = oyente
  }
}

/** A shell without a browser, whose pages say what a test has them say. */
export class CascaronDePruebas implements Cascaron {
  readonly version = '1.0.3'
  readonly plataforma = 'linux'
  readonly dirPantallas = '/app/desktop'
  readonly dirCopia: string
  readonly dirDatos: string
  readonly empaquetada = false
  readonly listo = Promise.resolve()
  readonly ventana = new VentanaDePruebas()
  readonly abiertasFuera: string[] = []
  readonly salir = vi.fn()
  readonly pedir = vi.fn(async () => new Response('ok'))
  #reglas: Reglas | undefined
  menus: readonly Menu[] = []
  manejador: Manejador | undefined
  /**
   * Refuses every permission until the app installs its own check.
   */
  permitido: (permiso: string, url: string) => boolean = () => false

  constructor(carpeta: string) {
    this.dirDatos = carpeta
    this.dirCopia = join(carpeta, 'dist')
  }

  get reglas(): Reglas {
    // Reading the rules before `obedecer` has run fails loudly instead of handing a test
    // undefined.
    if (!this.#reglas) throw new Error('There are no rules yet')
    return this.#reglas
  }
  obedecer(reglas: Reglas): void {
    this.#reglas = reglas
  }
  alActivar(): void {}
  alCerrarVentanas(): void {}
  crearVentana(): Ventana {
    return this.ventana
  }
  readonly abrirOculta = vi.fn((): PaginaOculta => {
    // The page counts as open until `cerrar` is called, which settles `cerrada` with false;
    // calling it again changes nothing.
    const fin = Promise.withResolvers<boolean>()
    return { cerrada: fin.promise, cerrar: () => fin.resolve(false) }
  })
  ponerMenu(menus: readonly Menu[]): void {
    this.menus = menus
  }
  instalarPermisos(permitido: (permiso: string, url: string) => boolean): void {
    this.permitido = permitido
  }
  atenderPeticiones(manejador: Manejador): void {
    this.manejador = manejador
  }
  async abrirFuera(url: string): Promise<void> {
    this.abiertasFuera.push(url)
  }
  cargarActualizador(): never {
    throw new Error('Nobody should update a test')
  }
}
