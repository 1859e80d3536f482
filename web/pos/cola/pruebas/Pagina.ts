import { vi } from 'vitest'

interface ContextoAsincrono<Valor> {
  run<Resultado>(valor: Valor, tarea: () => Resultado): Resultado
  getStore(): Valor | undefined
}
const { AsyncLocalStorage } = await vi.importActual<{
  AsyncLocalStorage: new <Valor>() => ContextoAsincrono<Valor>
}>('node:async_hooks')

const enCurso = new AsyncLocalStorage<Pagina>()

/** The line between one restaurant's tills and the backend. */
export interface Linea {
  cortada: boolean
  /** Whether the tills take the line to be up, rightly or not. */
  creeEnLinea: boolean
  /** How much of what is sent goes wrong, from 0 to 1. */
  fallas: number
  readonly azar: () => number
  /** Over plain http browsers have no locks. */
  readonly segura: boolean
  /** Requests on their way although the till has given them up. */
  readonly rezagadas: Promise<unknown>[]
}

/** A page of the till. Many live here side by side; each knows only its own line, and may be closed at any moment. */
export class Pagina {
  readonly linea: Linea
  readonly cerrada: Promise<'cerrada'>
  viva = true
  /** Whether the page may end while it sends: without a word, as on a phone that needs its memory. */
  puedeCerrarse = false
  readonly #cerrar: (estado: 'cerrada') => void

  constructor(linea: Linea) {
    this.linea = linea
    const { promise, resolve } = Promise.withResolvers<'cerrada'>()
    this.cerrada = promise
    this.#cerrar = resolve
  }

  static get actual(): Pagina {
    return enCurso.getStore() ?? NINGUNA
  }

  dentro<Resultado>(tarea: () => Resultado): Resultado {
    return enCurso.run(this, tarea)
  }

  /** Runs a task of the page. It resolves when the page ends too, while what was under way in it never does. */
  correr<Resultado>(tarea: () => Promise<Resultado>): Promise<Resultado | 'cerrada'> {
    return Promise.race([this.dentro(tarea), this.cerrada])
  }

  cerrar(): void {
    this.viva = false
    candados.soltar(this)
    this.#cerrar('cerrada')
  }
}

/** What modules find that look around as soon as they are loaded. */
const NINGUNA = new Pagina({
  cortada: false,
  creeEnLinea: true,
  fallas: 0,
  azar: () => 1,
  segura: true,
  rezagadas: [],
})

/** The browser's locks, which go with the page that held them. */
const candados = {
  tomados: new Map<string, Pagina>(),
  async request<Resultado>(
    nombre: string,
    _opciones: LockOptions,
    usar: (candado: object | null) => Promise<Resultado>,
  ): Promise<Resultado> {
    if (this.tomados.has(nombre)) return usar(null)
    const pagina = Pagina.actual
    this.tomados.set(nombre, pagina)
    try {
      return await usar({ nombre })
    } finally {
      if (this.tomados.get(nombre) === pagina) this.tomados.delete(nombre)
    }
  },
  soltar(pagina: Pagina): void {
    for (const [nombre, suya] of this.tomados) if (suya === pagina) this.tomados.delete(nombre)
  },
}

const ajenas = [
  () => new Response('', { status: 200 }),
  () => new Response('', { status: 404 }),
  () => new Response('<html>Acepta las condiciones</html>', { headers: { 'content-type': 'text/html' } }),
  () => new Response('<h1>403 Forbidden</h1>', { status: 403, headers: { 'content-type': 'text/html' } }),
  () => Response.json({ message: 'no Route matched with those values' }, { status: 404 }),
]

const sinRed = () => new TypeError('Failed to fetch')
const nunca = new Promise<never>(() => {})

export const navegador = {
  onLine: true,
  get locks() {
    return Pagina.actual.linea.segura ? candados : undefined
  },
}

/** Sends a request over the line of the page that makes it, with all that happens to requests there. */
export function porSuLinea(enviar: typeof fetch): typeof fetch {
  return async (destino, opciones) => {
    const { actual: pagina } = Pagina
    const { linea } = pagina
    if (linea.cortada) throw sinRed()
    // All tills here share one session, so that its renewal must not end with one of their pages.
    if (String(destino).includes('/auth/v1/')) return enviar(destino, opciones)
    if (!pagina.viva) return nunca
    const suerte = linea.fallas > 0 ? linea.azar() / linea.fallas : 1
    if (suerte >= 1) {
      const respuesta = await enviar(destino, opciones)
      return pagina.viva ? respuesta : nunca
    }
    // The request is lost.
    if (suerte < 0.25) throw sinRed()
    // A gateway that has lost the backend answers in its place, or a network that wants somebody to sign in.
    if (suerte < 0.35) return ajenas[Math.floor(linea.azar() * ajenas.length)]?.() ?? nunca
    // The request arrives after the till has given it up, maybe together with its own repetition.
    if (suerte < 0.55) {
      const retraso = new Promise((listo) => setTimeout(listo, linea.azar() * 20))
      linea.rezagadas.push(retraso.then(() => enviar(destino, { ...opciones, signal: null })).catch(() => {}))
      throw sinRed()
    }
    const enviada = enviar(destino, opciones)
    // The page ends while it sends.
    if (suerte < 0.65 && pagina.puedeCerrarse) {
      pagina.cerrar()
      linea.rezagadas.push(enviada)
      return nunca
    }
    // The answer is lost.
    await enviada
    throw sinRed()
  }
}
