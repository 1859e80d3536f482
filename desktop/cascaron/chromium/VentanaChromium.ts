import { pathToFileURL } from 'node:url'
import type { Noticias } from '../../puente/Mensajes.ts'
import type { FalloDeCarga, GuardarComo, Reglas, Ventana } from '../Cascaron.ts'
import type { Sesion } from './Conexion.ts'
import type { Escritorio } from './Escritorio.ts'
import type { GuionesDelPuente } from './guionesDelPuente.ts'
import type { MarcosDePagina } from './MarcosDePagina.ts'

const MUNDO = 'tavrix-caja'

interface Pagina {
  readonly id: string
  readonly sesion: Sesion
  readonly marcos: MarcosDePagina
}

interface Mensaje {
  readonly tipo: 'peticion' | 'aviso'
  readonly id: number
  readonly nombre: string
  readonly argumentos: readonly unknown[]
}

/** The app's window: the only one whose page has a bridge. */
export class VentanaChromium implements Ventana {
  destruida = false
  readonly preguntar: Escritorio['preguntar']
  readonly #escritorio: Escritorio
  readonly #navegador: Sesion
  readonly #lista = Promise.withResolvers<Pagina>()
  #pagina: Pagina | undefined
  #reglas: Reglas | undefined
  #clave = ''
  #propia = ''
  #alFallar: (fallo: FalloDeCarga) => void = () => {}
  #alCargar = () => {}

  constructor(navegador: Sesion, escritorio: Escritorio) {
    this.#navegador = navegador
    this.#escritorio = escritorio
    this.preguntar = escritorio.preguntar
  }

  get id(): string | undefined {
    return this.#pagina?.id
  }

  /** Takes the browser's first page for its own, and gives it its bridge. */
  ocupar(pagina: Pagina, reglas: Reglas, guiones: GuionesDelPuente): void {
    const { sesion } = pagina
    this.#pagina = pagina
    this.#reglas = reglas
    this.#clave = guiones.clave
    sesion.on('Page.frameNavigated', ({ frame: { parentId, unreachableUrl } }) => {
      // The browser does not tell of navigations that were cut off, so `abortada` is always false.
      if (unreachableUrl) {
        this.#alFallar({ url: unreachableUrl, esMarcoPrincipal: !parentId, abortada: false })
      }
    })
    sesion.on('Page.loadEventFired', () => {
      // The window opens with an empty page that nobody asked for.
      if (!pagina.marcos.urlPrincipal.startsWith('data:')) this.#alCargar()
    })
    sesion.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
      void this.#atender(pagina, reglas, JSON.parse(payload), executionContextId)
    })
    // `#lista` waits until the page has the scripts: led elsewhere before, it would lose them.
    const entregados = Promise.all([
      sesion.send('Runtime.addBinding', { name: 'tavrixCanal', executionContextName: MUNDO }),
      sesion.send('Page.addScriptToEvaluateOnNewDocument', { source: guiones.enLaPagina }),
      sesion.send('Page.addScriptToEvaluateOnNewDocument', { source: guiones.enSuMundo, worldName: MUNDO }),
    ])
    this.#lista.resolve(entregados.then(() => pagina))
  }

  /** Whether the app itself leads the window to this address. True only once for each time that it does. */
  readonly esPropia = (url: string): boolean => {
    if (url !== this.#propia) return false
    this.#propia = ''
    return true
  }

  /** Answers the bridge's question; undefined for every other request. Which frame asks, the browser itself says. */
  readonly contestar = (cabeceras: Headers, marco: string): unknown => {
    if (!this.#clave || cabeceras.get('x-tavrix-caja') !== this.#clave) return undefined
    const remitente = {
      ventana: this,
      esMarcoPrincipal: marco === this.id,
      url: cabeceras.get('origin') ?? '',
    }
    return this.#reglas?.pregunta(remitente) ?? null
  }

  cargar(url: string): void {
    this.#propia = new URL(url).href
    this.#hacer(({ sesion }) => sesion.send('Page.navigate', { url }))
  }

  cargarPantalla(ruta: string, parametros: Readonly<Record<string, string>>): void {
    this.cargar(`${pathToFileURL(ruta)}?${new URLSearchParams(parametros)}`)
  }

  recargar(): void {
    this.#hacer(({ sesion }) => sesion.send('Page.reload'))
  }

  enviar<Nombre extends keyof Noticias>(nombre: Nombre, noticia: Noticias[Nombre]): void {
    this.#hacer((pagina) => {
      const mundo = pagina.marcos.mundoPrincipal(MUNDO)
      return mundo === undefined ? undefined : recibir(pagina, mundo, { tipo: 'noticia', nombre, noticia })
    })
  }

  alFallarCarga(oyente: (fallo: FalloDeCarga) => void): void {
    this.#alFallar = oyente
  }

  alCargar(oyente: () => void): void {
    this.#alCargar = oyente
  }

  impresoras(): Promise<readonly string[]> {
    return this.#escritorio.impresoras()
  }

  guardarComo(opciones: GuardarComo): Promise<string | null> {
    return this.#escritorio.guardarComo(opciones)
  }

  alternarPantallaCompleta(): void {
    this.#hacer(async ({ id }) => {
      const { windowId, bounds } = await this.#navegador.send('Browser.getWindowForTarget', { targetId: id })
      const windowState = bounds.windowState === 'fullscreen' ? 'normal' : 'fullscreen'
      await this.#navegador.send('Browser.setWindowBounds', { windowId, bounds: { windowState } })
    })
  }

  abrirHerramientas(): void {
    this.#hacer(({ id }) => this.#navegador.send('Target.openDevTools', { targetId: id }))
  }

  /** Does something with the page as soon as there is one. A page that closes meanwhile needs nothing any more. */
  #hacer(accion: (pagina: Pagina) => Promise<unknown> | undefined): void {
    this.#lista.promise.then(accion).catch(() => {})
  }

  async #atender(pagina: Pagina, reglas: Reglas, mensaje: Mensaje, mundo: number): Promise<void> {
    const { tipo, id, nombre } = mensaje
    const argumentos = mensaje.argumentos.map(comoBytes)
    const remitente = { ventana: this, ...pagina.marcos.deMundo(mundo) }
    if (tipo === 'aviso') return reglas.aviso(nombre, argumentos, remitente)
    const respuesta = await reglas.peticion(nombre, argumentos, remitente).then(
      (valor) => ({ tipo: 'respuesta', id, valor }),
      (causa: unknown) => ({
        tipo: 'fallo',
        id,
        error: causa instanceof Error ? causa.message : String(causa),
      }),
    )
    await recibir(pagina, mundo, respuesta).catch(() => {
      // The page that asked is gone.
    })
  }
}

const recibir = ({ sesion }: Pagina, contextId: number, mensaje: unknown) =>
  sesion.send('Runtime.evaluate', { contextId, expression: `tavrixRecibir(${JSON.stringify(mensaje)})` })

function comoBytes(valor: unknown): unknown {
  const esBytes = typeof valor === 'object' && valor !== null && 'base64' in valor
  return esBytes ? new Uint8Array(Buffer.from(String(valor.base64), 'base64')) : valor
}
