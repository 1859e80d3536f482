/*
 * Keeps one window and decides what it shows from the origin that the configuration holds.
 * createWindow builds the window, hooks its load events and calls loadApp, which loads the point
 * of sale or, without an origin, the setup screen. Later loads reach the window through abierta,
 * so they do nothing once it is destroyed. The origin is read again at each decision, so a changed
 * restaurant counts from the next load.
 */
import { join } from 'node:path'
import type { Cascaron, Ventana } from '../cascaron/Cascaron.ts'
import { mismoOrigen } from '../seguridad/mismoOrigen.ts'
import type { Configuracion } from './Configuracion.ts'

/** The register's only window, and what it shows: the point of sale, or one of the app's own screens. */
export class VentanaDeCaja {
  /** Local screens, by their paths. */
  readonly pantallas: readonly string[]
  readonly #cascaron: Cascaron
  readonly #configuracion: Configuracion
  readonly #dominio: string
  readonly #setup: string
  readonly #sinConexion: string
  #ventana: Ventana | null = null

  constructor(cascaron: Cascaron, configuracion: Configuracion, dominio: string) {
    this.#cascaron = cascaron
    this.#configuracion = configuracion
    this.#dominio = dominio
    this.#setup = join(cascaron.dirPantallas, 'setup', 'index.html')
    this.#sinConexion = join(cascaron.dirPantallas, 'sin-conexion', 'index.html')
    this.pantallas = [this.#setup, this.#sinConexion]
  }

  readonly abierta = (): Ventana | null => (this.#ventana?.destruida ? null : this.#ventana)

  createWindow(alCargar: () => void): void {
    const ventana = this.#cascaron.crearVentana({
      titulo: 'Tavrix Caja',
      ancho: 1400,
      alto: 900,
      anchoMinimo: 1024,
      altoMinimo: 700,
    })
    ventana.alFallarCarga(({ url, esMarcoPrincipal, abortada }) => {
      // Subframes, aborted loads and addresses of another origin leave the page as it is. The
      // failed address travels as destino, so that reintentar can be given it back.
      if (esMarcoPrincipal && !abortada && mismoOrigen(url, this.#configuracion.currentOrigin())) {
        ventana.cargarPantalla(this.#sinConexion, { destino: url })
      }
    })
    ventana.alCargar(alCargar)
    // Must be set before loadApp, which finds the window through abierta and would otherwise load
    // nothing.
    this.#ventana = ventana
    this.loadApp()
  }

  loadApp(): void {
    const origen = this.#configuracion.currentOrigin()
    if (origen) this.abierta()?.cargar(`${origen}/pos`)
    else this.showSetup()
  }

  showSetup(): void {
    const actual = this.#configuracion.readConfig().address ?? ''
    this.abierta()?.cargarPantalla(this.#setup, { domain: this.#dominio, actual })
  }

  /** Loads again the page in whose place the offline screen stands. */
  reintentar(destino: unknown): void {
    // destino comes from a page: whatever is not a string of the current origin ends in loadApp.
    const suyo = typeof destino === 'string' && mismoOrigen(destino, this.#configuracion.currentOrigin())
    if (suyo) this.abierta()?.cargar(destino)
    else this.loadApp()
  }
}
