import { CLAVE_PUBLICABLE, direccionBackend } from '@/core/backend/direccionBackend.ts'
import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'

export interface EstadoConexion {
  readonly enLinea: boolean
  /** Milliseconds since 1970; it outlives the page. */
  readonly ultimaVezEnLinea: number | null
}

const CLAVE_ULTIMA_VEZ = claveAlmacenamiento('ultima-conexion')
const ENTRE_PRUEBAS_MS = 15_000
const LIMITE_PRUEBA_MS = 5_000
const ENTRE_ESCRITURAS_MS = 30_000

const oyentes = new Set<() => void>()
let estado: EstadoConexion = { enLinea: navigator.onLine, ultimaVezEnLinea: leerUltimaVez() }
/** A request failed for want of network although the browser believes itself on line. */
let backendPerdido = false
let proximaPrueba: ReturnType<typeof setTimeout> | null = null
let pruebaEnCurso: Promise<boolean> | null = null
let ultimaEscritura = 0

/** The same object until something changes. */
export function leerConexion(): EstadoConexion {
  return estado
}

export function suscribirConexion(oyente: () => void): () => void {
  oyentes.add(oyente)
  return () => oyentes.delete(oyente)
}

/** A request failed for network reasons. */
export function marcarSinConexion(): void {
  perder()
  programarPrueba(0)
}

/** A request reached the backend, whatever it answered. */
export function marcarEnLinea(): void {
  backendPerdido = false
  cancelarPrueba()
  const ahora = Date.now()
  if (ahora - ultimaEscritura > ENTRE_ESCRITURAS_MS) {
    ultimaEscritura = ahora
    guardarUltimaVez(ahora)
  }
  publicar({ enLinea: navigator.onLine, ultimaVezEnLinea: ahora })
}

/** Asks the backend for a sign of life; any answer is one. Whoever asks meanwhile gets the same answer. */
export function probarConexion(): Promise<boolean> {
  pruebaEnCurso ??= probar().finally(() => {
    pruebaEnCurso = null
  })
  return pruebaEnCurso
}

async function probar(): Promise<boolean> {
  try {
    await fetch(`${direccionBackend()}/auth/v1/health`, {
      headers: { apikey: CLAVE_PUBLICABLE },
      cache: 'no-store',
      signal: AbortSignal.timeout(LIMITE_PRUEBA_MS),
    })
  } catch {
    perder()
    programarPrueba(ENTRE_PRUEBAS_MS)
    return false
  }
  marcarEnLinea()
  return true
}

function perder(): void {
  backendPerdido = true
  recalcular()
}

function recalcular(): void {
  publicar({ ...estado, enLinea: navigator.onLine && !backendPerdido })
}

function publicar(nuevo: EstadoConexion): void {
  if (nuevo.enLinea === estado.enLinea && nuevo.ultimaVezEnLinea === estado.ultimaVezEnLinea) return
  estado = nuevo
  for (const oyente of oyentes) oyente()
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
  try {
    const guardada = Number(localStorage.getItem(CLAVE_ULTIMA_VEZ))
    return Number.isFinite(guardada) && guardada > 0 ? guardada : null
  } catch {
    return null
  }
}

function guardarUltimaVez(momento: number): void {
  try {
    localStorage.setItem(CLAVE_ULTIMA_VEZ, String(momento))
  } catch {
    // The time is shown to people only; this page still knows it.
  }
}

if (!estado.enLinea) programarPrueba(ENTRE_PRUEBAS_MS)
window.addEventListener('online', () => void probarConexion())
window.addEventListener('offline', () => {
  recalcular()
  programarPrueba(ENTRE_PRUEBAS_MS)
})
