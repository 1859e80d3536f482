/*
 * Wraps one `BrowserWindow` for the register: loading pages, sending them news, hearing how loads
 * end, and showing the system's dialogs on top of it. Loading methods return at once, and their
 * outcome comes through `alFallarCarga` and `alCargar`, so listeners belong in place before the
 * first load.
 */
import { join } from 'node:path'
import { BrowserWindow, dialog } from 'electron'
import type { Noticias } from '../../puente/Mensajes.ts'
import type { CuadroMensaje } from '../../sistema/CuadroMensaje.ts'
import type { FalloDeCarga, GuardarComo, OpcionesDeVentana, Ventana } from '../Cascaron.ts'

const TIPOS = { informacion: 'info', pregunta: 'question', advertencia: 'warning' } as const

/** Another navigation took the place of this one. */
const ABORTADA = -3

export class VentanaElectron implements Ventana {
  readonly ventana: BrowserWindow

  constructor(dirGuiones: string, opciones: OpcionesDeVentana) {
    this.ventana = new BrowserWindow({
      title: opciones.titulo,
      width: opciones.ancho,
      height: opciones.alto,
      minWidth: opciones.anchoMinimo,
      minHeight: opciones.altoMinimo,
      icon: join(dirGuiones, 'icono.png'),
      backgroundColor: '#ffffff',
      autoHideMenuBar: true,
      webPreferences: {
        preload: join(dirGuiones, 'puente.cjs'),
        contextIsolation: true,
        nodeIntegration: false,
        sandbox: true,
      },
    })
  }

  /**
   * Worth asking before the other methods, since Electron throws when a destroyed window is used.
   */
  get destruida(): boolean {
    return this.ventana.isDestroyed()
  }

  // A load that fails is told by `did-fail-load` as well.
  cargar(url: string): void {
    this.ventana.loadURL(url).catch(() => {})
  }

  /**
   * The parameters end up in the file's query string: `{ a: '1' }` loads it with `?a=1`.
   */
  cargarPantalla(ruta: string, parametros: Readonly<Record<string, string>>): void {
    this.ventana.loadFile(ruta, { query: { ...parametros } }).catch(() => {})
  }

  recargar(): void {
    this.ventana.webContents.reload()
  }

  enviar<Nombre extends keyof Noticias>(nombre: Nombre, noticia: Noticias[Nombre]): void {
    this.ventana.webContents.send(nombre, noticia)
  }

  alFallarCarga(oyente: (fallo: FalloDeCarga) => void): void {
    // Code -3 gives `abortada: true`, which lets the listener tell a replaced load from a real
    // failure. Frames inside the page are reported too, with `esMarcoPrincipal` false.
    this.ventana.webContents.on('did-fail-load', (_evento, codigo, _descripcion, url, esMarcoPrincipal) =>
      oyente({ url, esMarcoPrincipal, abortada: codigo === ABORTADA }),
    )
  }

  alCargar(oyente: () => void): void {
    this.ventana.webContents.on('did-finish-load', oyente)
  }

  async impresoras(): Promise<readonly string[]> {
    return (await this.ventana.webContents.getPrintersAsync()).map(({ name }) => name)
  }

  /**
   * Resolves to the position of the chosen button. With two buttons and `alCerrar` 1, closing the
   * box counts as the second one. Being an arrow function, it keeps its window when handed on
   * alone.
   */
  readonly preguntar = async (cuadro: CuadroMensaje): Promise<number> => {
    const { response } = await dialog.showMessageBox(this.ventana, {
      type: TIPOS[cuadro.tipo],
      message: cuadro.mensaje,
      detail: cuadro.detalle,
      buttons: [...cuadro.botones],
      defaultId: cuadro.porDefecto,
      cancelId: cuadro.alCerrar,
      noLink: true,
    })
    return response
  }

  async guardarComo({ titulo, nombre, filtro }: GuardarComo): Promise<string | null> {
    const { canceled, filePath } = await dialog.showSaveDialog(this.ventana, {
      title: titulo,
      defaultPath: nombre,
      filters: [{ name: filtro.nombre, extensions: [...filtro.extensiones] }],
    })
    // An empty path counts as cancelled as well, so the caller gets either a usable path or null.
    return canceled ? null : filePath || null
  }
}
