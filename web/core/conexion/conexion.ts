import { CLAVE_PUBLICABLE, direccionBackend } from '@/core/backend/direccionBackend.ts'
import { esDelBackend, hablaJson } from '@/core/conexion/esDelBackend.ts'
import { esPuertaCaida } from '@/core/conexion/puertaCaida.ts'
import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { Oyentes } from '@/ui/Oyentes.ts'

export interface EstadoConexion {
  readonly enLinea: boolean
  /** Milliseconds since 1970; it outlives the page. */
  readonly ultimaVezEnLinea: number | null
}

const CLAVE_ULTIMA_VEZ = claveAlmacenamiento('ultima-conexion')
const ENTRE_PRUEBAS_MS = 15_000
/** Within a probe that nobody has answered yet. */
const ENTRE_PREGUNTAS_MS = 1_500
const LIMITE_PRUEBA_MS = 5_000
const ENTRE_ESCRITURAS_MS = 30_000
/** A backend that is lost again this soon has not come back: something of it answers, and the rest does not. */
const RECAIDA_MS = 5_000
const ESPERA_MAXIMA_MS = 15_000

const oyentes = new Oyentes()
let estado: EstadoConexion = { enLinea: navegadorEnLinea(), ultimaVezEnLinea: leerUltimaVez() }
/** A request failed for want of network although the browser believes itself on line. */
let backendPerdido = false
let proximaPrueba: ReturnType<typeof setTimeout> | null = null
let pruebaEnCurso: Promise<boolean> | null = null
let contestarPrueba: (() => void) | null = null
let ultimaEscritura = 0
let ultimaRespuesta = 0
// By `performance.now()`: a device's clock that is put back by an hour would keep the till off line for that hour.
let halladoEn = Number.NEGATIVE_INFINITY
let esperaMs = 0
let noAntesDe = 0

/** The state of the connection: the same object until something changes. */
export function leerConexion(): EstadoConexion {
  return estado
}

export const suscribirConexion = oyentes.suscribir

/** A request failed for network reasons. */
export function marcarSinConexion(): void {
  if (!backendPerdido) {
    // Every return makes the screens read anew. Asked again at once, they would do so many times in a second.
    const recaida = performance.now() - halladoEn < RECAIDA_MS
    esperaMs = recaida ? Math.min(Math.max(esperaMs * 2, ENTRE_PREGUNTAS_MS), ESPERA_MAXIMA_MS) : 0
    noAntesDe = performance.now() + esperaMs
  }
  perder()
  programarPrueba(esperaMs)
}

/** A request reached the backend, whatever it answered. */
export function marcarEnLinea(): void {
  backendPerdido = false
  cancelarPrueba()
  const ahora = Date.now()
  if (ahora - ultimaEscritura > ENTRE_ESCRITURAS_MS) {
    ultimaEscritura = ahora
    recordar(CLAVE_ULTIMA_VEZ, String(ahora))
  }
  publicar({ enLinea: navegadorEnLinea(), ultimaVezEnLinea: ahora })
}

/** Asks the backend for a sign of life; any answer of its own is one. Whoever asks meanwhile gets the same answer. */
export async function probarConexion(): Promise<boolean> {
  if (backendPerdido && performance.now() < noAntesDe) return false
  pruebaEnCurso ??= probar().finally(() => {
    pruebaEnCurso = null
  })
  return pruebaEnCurso
}

async function probar(): Promise<boolean> {
  if (await responde()) {
    if (backendPerdido) halladoEn = performance.now()
    marcarEnLinea()
    return true
  }
  perder()
  programarPrueba(ENTRE_PRUEBAS_MS)
  return false
}

/**
 * An answer to any other request has come in. It counts for the probe, which may stand in line behind many on a slow
 * line.
 */
export function notarRespuesta(respuesta: Response): void {
  if (esPuertaCaida(respuesta.status) || !hablaJson(respuesta)) return
  ultimaRespuesta = Date.now()
  contestarPrueba?.()
}

/** Asks again while it waits: a question that a dead line has swallowed gets no answer when the line is back. */
async function responde(): Promise<boolean> {
  const limite = AbortSignal.timeout(LIMITE_PRUEBA_MS)
  let otraVez: ReturnType<typeof setInterval> | undefined
  try {
    return await new Promise((contestar, fallar) => {
      contestarPrueba = () => contestar(true)
      const preguntar = () => void saludar(limite).then(contestar, fallar)
      otraVez = setInterval(preguntar, ENTRE_PREGUNTAS_MS)
      preguntar()
    })
  } catch {
    return false
  } finally {
    clearInterval(otraVez)
    contestarPrueba = null
  }
}

async function saludar(signal: AbortSignal): Promise<boolean> {
  const respuesta = await fetch(`${direccionBackend()}/auth/v1/health`, {
    headers: { apikey: CLAVE_PUBLICABLE },
    cache: 'no-store',
    signal,
  })
  // An unread body would keep its connection until the limit.
  const cuerpo = await respuesta.arrayBuffer()
  return !esPuertaCaida(respuesta.status) && esDelBackend(respuesta, cuerpo)
}

/** True also where nobody knows, such as in a test without a page. */
function navegadorEnLinea(): boolean {
  return navigator.onLine !== false
}

function perder(): void {
  backendPerdido = true
  recalcular()
}

/** Only now does it matter when the last answer came: told with each one, all screens would be drawn anew. */
function recalcular(): void {
  const ultimaVezEnLinea = Math.max(estado.ultimaVezEnLinea ?? 0, ultimaRespuesta) || null
  if (ultimaVezEnLinea !== estado.ultimaVezEnLinea) recordar(CLAVE_ULTIMA_VEZ, String(ultimaVezEnLinea))
  publicar({ enLinea: navegadorEnLinea() && !backendPerdido, ultimaVezEnLinea })
}

function publicar(nuevo: EstadoConexion): void {
  if (nuevo.enLinea === estado.enLinea && nuevo.ultimaVezEnLinea === estado.ultimaVezEnLinea) return
  estado = nuevo
  oyentes.avisar()
}

function programarPrueba(esperaMs: number): void {
  proximaPrueba ??= setTimeout(() => {
    proximaPrueba = null
    void probarConexion()
  }, esperaMs)
}

/** A probe left over from an earlier outage would keep the next one from being looked into at once. */
function cancelarPrueba(): void {
  if (proximaPrueba) clearTimeout(proximaPrueba)
  proximaPrueba = null
}

function leerUltimaVez(): number | null {
  const guardada = Number(recordado(CLAVE_ULTIMA_VEZ))
  return Number.isFinite(guardada) && guardada > 0 ? guardada : null
}

// Without a page, as in the tests of plain rules, there is no network to follow.
const pagina = globalThis.window
if (pagina && !estado.enLinea) programarPrueba(ENTRE_PRUEBAS_MS)
pagina?.addEventListener('online', () => {
  // How often the last network failed says nothing of this one.
  halladoEn = Number.NEGATIVE_INFINITY
  noAntesDe = 0
  void probarConexion()
})
pagina?.addEventListener('offline', () => {
  recalcular()
  programarPrueba(ENTRE_PRUEBAS_MS)
})
