/*
 * Connects Electron's app, sessions, menus and messages to the rules and handlers that the
 * register passes in. Messages from pages come in over `ipcMain`, get a description of their
 * sender, and go to the rules, whose result travels back. Every page's contents are watched from
 * their creation, so `obedecer` has to run before the first window is made. The window from
 * `crearVentana` is remembered, because senders are compared with it and hidden pages end with it.
 */
import { join } from 'node:path'
import {
  app,
  BrowserWindow,
  type IpcMainEvent,
  type IpcMainInvokeEvent,
  ipcMain,
  Menu as MenuElectron,
  type MenuItemConstructorOptions,
  protocol,
  session,
  shell,
  type WebContents,
} from 'electron'
import type {
  Cascaron,
  EntradaDeMenu,
  Manejador,
  Menu,
  OpcionesDeVentana,
  PaginaOculta,
  Reglas,
  Remitente,
  Ventana,
} from '../Cascaron.ts'
import { cargarActualizador } from './ActualizadorElectron.ts'
import { pedir } from './pedir.ts'
import { VentanaElectron } from './VentanaElectron.ts'

/**
 * Keyed by the entry's `tipo`, so `comoEntrada` can look up a role for whatever is neither a
 * separator nor an action.
 */
const PAPELES = {
  recargar: 'reload',
  pantallaCompleta: 'togglefullscreen',
  herramientas: 'toggleDevTools',
  salir: 'quit',
} as const

/**
 * What `getURL()` gives for a window that has not shown a page yet.
 */
const VACIA: ReadonlySet<string> = new Set(['', 'about:blank'])

/**
 * The register in its own program. This class only passes on what happens and does as it is told: no test runs what it
 * would decide.
 */
export class CascaronElectron implements Cascaron {
  readonly version = app.getVersion()
  readonly plataforma = process.platform
  readonly empaquetada = app.isPackaged
  readonly dirDatos = app.getPath('userData')
  readonly dirPantallas: string
  readonly dirCopia: string
  readonly pedir = pedir
  readonly listo = app.whenReady()
  readonly cargarActualizador = cargarActualizador
  #ventana: VentanaElectron | null = null

  constructor(dirGuiones: string) {
    this.dirPantallas = dirGuiones
    // A sibling of the scripts' folder: `/caja/guiones` gives `/caja/dist`.
    this.dirCopia = join(dirGuiones, '..', 'dist')
  }

  obedecer(reglas: Reglas): void {
    app.on('web-contents-created', (_evento, contenido) => vigilar(contenido, reglas))
    // The page stands still until `returnValue` is set, so `reglas.pregunta` has to answer at once
    // and not with a promise.
    ipcMain.on('pregunta', (evento) => {
      evento.returnValue = reglas.pregunta(this.#remitente(evento))
    })
    ipcMain.on('aviso', (evento, nombre, ...argumentos) =>
      reglas.aviso(nombre, argumentos, this.#remitente(evento)),
    )
    // Unlike the two channels above, this one may take its time: the page holds a promise that
    // settles with whatever `reglas.peticion` returns or throws.
    ipcMain.handle('peticion', (evento, nombre, ...argumentos) =>
      reglas.peticion(nombre, argumentos, this.#remitente(evento)),
    )
  }

  /**
   * Tells the rules who is speaking. `ventana` is null for a sender outside the app's own window.
   * A frame that is already gone has a null `senderFrame`, which yields `esMarcoPrincipal: false`
   * and an empty address, so it does not pass for a main frame.
   */
  #remitente({ sender, senderFrame }: IpcMainEvent | IpcMainInvokeEvent): Remitente {
    const esNuestra =
      this.#ventana !== null && BrowserWindow.fromWebContents(sender) === this.#ventana.ventana
    return {
      ventana: esNuestra ? this.#ventana : null,
      esMarcoPrincipal: senderFrame?.parent === null,
      url: senderFrame?.url ?? '',
    }
  }

  alActivar(accion: () => void): void {
    app.on('activate', accion)
  }
  alCerrarVentanas(accion: () => void): void {
    app.on('window-all-closed', accion)
  }
  salir(): void {
    app.quit()
  }
  crearVentana(opciones: OpcionesDeVentana): Ventana {
    this.#ventana = new VentanaElectron(this.dirPantallas, opciones)
    return this.#ventana
  }
  /**
   * Opens a page without showing it, in a session stored under `perfil`. `cerrada` resolves to
   * true when the page closes by itself and to false when `cerrar` ended it.
   */
  abrirOculta(perfil: string, url: string): PaginaOculta {
    const pagina = new BrowserWindow({
      show: false,
      webPreferences: {
        session: session.fromPath(perfil),
        contextIsolation: true,
        nodeIntegration: false,
        sandbox: true,
        backgroundThrottling: false,
      },
    })
    let cortada = false
    // The flag has to be set before `destroy`, whose `closed` event reads it. A second call finds
    // the window destroyed and does nothing.
    const cerrar = () => {
      cortada = true
      if (!pagina.isDestroyed()) pagina.destroy()
    }
    // A hidden window counts as open too, so one left behind would keep `window-all-closed` from
    // coming.
    this.#ventana?.ventana.once('closed', cerrar)
    // What does not load is tried again later.
    pagina.loadURL(url).catch(() => {})
    return { cerrada: new Promise((resolver) => pagina.once('closed', () => resolver(!cortada))), cerrar }
  }
  ponerMenu(menus: readonly Menu[]): void {
    MenuElectron.setApplicationMenu(MenuElectron.buildFromTemplate(menus.map(comoPlantilla)))
  }
  instalarPermisos(permitido: (permiso: string, url: string) => boolean): void {
    const { defaultSession } = session
    // A request without an address of its own is judged by the page that holds it.
    defaultSession.setPermissionRequestHandler((contenido, permiso, responder, { requestingUrl }) =>
      responder(permitido(permiso, requestingUrl || contenido.getURL())),
    )
    // Here the contents may be null, and the rule then gets an empty address.
    defaultSession.setPermissionCheckHandler((contenido, permiso, origen) =>
      permitido(permiso, origen || contenido?.getURL() || ''),
    )
  }
  atenderPeticiones(manejador: Manejador): void {
    // `pedir` bypasses custom protocol handlers; without that, a request the handler leaves alone
    // would come straight back here.
    protocol.handle('https', (peticion) => manejador(peticion) ?? pedir(peticion))
  }
  abrirFuera(url: string): Promise<void> {
    return shell.openExternal(url)
  }
}

/**
 * Puts one page's contents under the rules. Windows it opens would inherit its preferences, so
 * `preload: undefined` keeps the bridge out of them.
 */
function vigilar(contenido: WebContents, reglas: Reglas): void {
  contenido.setWindowOpenHandler(({ url }) =>
    reglas.ventanaNueva(url, contenido.getURL())
      ? {
          action: 'allow',
          overrideBrowserWindowOptions: {
            autoHideMenuBar: true,
            webPreferences: {
              preload: undefined,
              contextIsolation: true,
              nodeIntegration: false,
              sandbox: true,
            },
          },
        }
      : { action: 'deny' },
  )
  // Loads that the app starts with `loadURL` do not raise this event, so it judges what pages ask
  // for.
  contenido.on('will-navigate', (evento) => {
    if (reglas.navegacion(evento.url)) return
    evento.preventDefault()
    // A window whose very first address is refused would stay open and blank.
    if (VACIA.has(contenido.getURL())) contenido.close()
  })
  contenido.on('will-redirect', (evento) => {
    if (evento.isMainFrame && !reglas.redireccion(evento.url)) evento.preventDefault()
  })
  contenido.on('devtools-opened', () => {
    if (!reglas.herramientas) contenido.closeDevTools()
  })
}

const comoPlantilla = ({ texto, entradas }: Menu): MenuItemConstructorOptions =>
  entradas === 'edicion'
    ? { label: texto, role: 'editMenu' }
    : { label: texto, submenu: entradas.map(comoEntrada) }

function comoEntrada(entrada: EntradaDeMenu): MenuItemConstructorOptions {
  if (entrada.tipo === 'separador') return { type: 'separator' }
  return entrada.tipo === 'accion'
    ? { label: entrada.texto, click: entrada.alElegir }
    : { label: entrada.texto, role: PAPELES[entrada.tipo] }
}
