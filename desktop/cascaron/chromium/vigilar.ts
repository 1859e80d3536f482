import type { Manejador, Reglas } from '../Cascaron.ts'
import type { Conexion, Sesion } from './Conexion.ts'
import type { GuionesDelPuente } from './guionesDelPuente.ts'
import { type Intercepcion, interceptar } from './interceptar.ts'
import { MarcosDePagina } from './MarcosDePagina.ts'
import type { VentanaChromium } from './VentanaChromium.ts'

/** The permissions that the rules know, with the browser's own names for them. For full screen it asks nobody. */
const PERMISOS = {
  'clipboard-sanitized-write': 'clipboardSanitizedWrite',
  geolocation: 'geolocation',
  'screen-wake-lock': 'wakeLockScreen',
  'wake-lock': 'wakeLockSystem',
} as const

/** New pages, frames and workers stand still until the rules hold for them. */
const AL_LLEGAR = { autoAttach: true, waitForDebuggerOnStart: true, flatten: true } as const

export interface Vigilancia {
  readonly conexion: Conexion
  readonly ventana: VentanaChromium
  readonly reglas: Reglas
  readonly manejador: Manejador
  readonly permitido: (permiso: string, url: string) => boolean
  readonly guiones: GuionesDelPuente
}

interface Llegada {
  readonly sessionId: string
  readonly targetInfo: { readonly targetId: string; readonly type: string }
}

/** Holds the rules against all that loads pages: the app's window, those that it opens, their frames and workers. */
export function vigilar(vigilancia: Vigilancia): void {
  const { conexion, ventana, reglas, manejador, permitido, guiones } = vigilancia
  const navegador = conexion.sesion()
  /** What pages want to open, in the order in which the windows will come. */
  const porAbrir: { readonly url: string; readonly quienAbre: string }[] = []

  // From now on the browser asks no person: a permission that no rule allows is refused.
  navegador.send('Browser.grantPermissions', { permissions: [] })
  navegador.on('Target.attachedToTarget', recibir)
  navegador.on('Target.detachedFromTarget', ({ targetId }) => {
    if (targetId === ventana.id) ventana.destruida = true
  })
  const filter = [{ type: 'page' }, { type: 'service_worker' }]
  navegador.send('Target.setAutoAttach', { ...AL_LLEGAR, filter })

  function recibir({ sessionId, targetInfo: { targetId: id, type } }: Llegada): void {
    const sesion = conexion.sesion(sessionId)
    if (type === 'service_worker') interceptar(sesion, { reglas, manejador })
    else if (type === 'iframe') vigilarPagina(sesion, {})
    else if (type !== 'page') return
    else if (!ventana.id) {
      const { esPropia, contestar } = ventana
      const marcos = vigilarPagina(sesion, { marcoPrincipal: id, esPropia, contestar })
      ventana.ocupar({ id, sesion, marcos }, reglas, guiones)
    } else if (puedeAbrirse()) vigilarPagina(sesion, { marcoPrincipal: id })
    else {
      // A page that stands still could not even close, so it goes on. What it asks for meanwhile is held back and never
      // answered.
      sesion.send('Fetch.enable')
      navegador.send('Target.closeTarget', { targetId: id })
    }
    sesion.send('Runtime.runIfWaitingForDebugger')
  }

  function puedeAbrirse(): boolean {
    const pedida = porAbrir.shift()
    return pedida !== undefined && reglas.ventanaNueva(pedida.url, pedida.quienAbre)
  }

  function vigilarPagina(sesion: Sesion, propio: Partial<Intercepcion>): MarcosDePagina {
    const marcos = new MarcosDePagina(sesion)
    sesion.on('Target.attachedToTarget', recibir)
    sesion.on('Page.windowOpen', ({ url }) => porAbrir.push({ url, quienAbre: marcos.urlPrincipal }))
    sesion.on('Page.frameNavigated', ({ frame: { url } }) => permitir(url))
    sesion.send('Target.setAutoAttach', { ...AL_LLEGAR, filter: [{ type: 'iframe' }] })
    const estaVacia = () => /^(about:blank)?$/.test(marcos.urlPrincipal)
    interceptar(sesion, { reglas, manejador, estaVacia, ...propio })
    return marcos
  }

  /** Sets a page's permissions in advance, which is possible because the rules decide by its address alone. */
  function permitir(url: string): void {
    const origin = URL.parse(url)?.origin
    if (!origin || origin === 'null') return
    const permissions = Object.entries(PERMISOS).flatMap(([nombre, suyo]) =>
      permitido(nombre, url) ? [suyo] : [],
    )
    navegador.send('Browser.grantPermissions', { origin, permissions })
  }
}
