import type { Cascaron, Ventana } from '../cascaron/Cascaron.ts'
import { DOMINIO_PROPIO } from '../DOMINIO_PROPIO.ts'
import type { Registro } from './Actualizador.ts'

/** Fixed in the program: whoever could change it would decide which program runs at the till. */
export const URL_ACTUALIZACIONES = `https://${DOMINIO_PROPIO}/descargas/`

const PRIMERA_MS = 20_000
const CADA_MS = 6 * 60 * 60 * 1000

export interface AppActualizable extends Pick<Cascaron, 'empaquetada' | 'plataforma' | 'cargarActualizador'> {
  readonly sinActualizar: boolean
}

export interface ServicioDeActualizaciones {
  readonly estado: {
    /** Version that is downloaded and waits to be installed. */
    readonly lista: string | null
    readonly pospuesta: boolean
    readonly iniciado: boolean
  }
  /** Says again, on the page that has just loaded, that an update waits. */
  alCargarPagina(): void
  instalarAhora(): void
  posponer(): void
}

/** Keeps the app up to date without ever restarting it in the middle of a sale. */
export function iniciarActualizaciones(
  app: AppActualizable,
  ventana: () => Ventana | null,
  registro: Registro = console,
): ServicioDeActualizaciones {
  const estado = { lista: null as string | null, pospuesta: false, iniciado: false }
  const avisar = () => {
    if (!estado.lista || estado.pospuesta) return
    ventana()?.enviar('actualizacionLista', { version: estado.lista })
  }
  const actualizador = cargar()
  const servicio: ServicioDeActualizaciones = {
    estado,
    alCargarPagina: avisar,
    instalarAhora() {
      // The page's message is answered before the app that answers it ends.
      if (estado.lista) setImmediate(() => actualizador?.instalarYReiniciar())
    },
    posponer() {
      estado.pospuesta = true
    },
  }
  if (!actualizador) return servicio

  actualizador.configurar({
    carpeta: URL_ACTUALIZACIONES,
    descargarSola: true,
    instalarAlSalir: true,
    permitirAnteriores: false,
    permitirPreliminares: false,
    soloInstaladorCompleto: true,
    registro,
  })
  actualizador.alFallar((causa) => registro.warn('[caja] Actualización:', causa.message))
  actualizador.alDescargar((version) => {
    estado.lista = version
    estado.pospuesta = false
    registro.info(`[caja] Actualización ${version} lista; se instala al reiniciar o al cerrar.`)
    avisar()
  })

  const revisar = async () => {
    if (estado.lista) {
      estado.pospuesta = false
      return avisar()
    }
    await actualizador.buscar().catch((causa: unknown) => {
      registro.warn('[caja] No se pudo buscar actualización:', causa instanceof Error ? causa.message : causa)
    })
  }
  setTimeout(revisar, PRIMERA_MS).unref()
  setInterval(revisar, CADA_MS).unref()
  estado.iniciado = true
  return servicio

  function cargar() {
    if (!app.empaquetada || app.plataforma !== 'win32' || app.sinActualizar) return null
    try {
      return app.cargarActualizador()
    } catch (causa) {
      registro.error('[caja] No se pudo cargar el actualizador:', causa)
      return null
    }
  }
}
