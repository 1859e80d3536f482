import { useSyncExternalStore } from 'react'
import { hayRed } from '@/core/conexion/hayRed.ts'
import { isNative } from '@/core/movil/appMovil.ts'
import { Oyentes } from '@/ui/Oyentes.ts'

/** A worker that does not answer must not keep anybody from the new version. */
const LIMITE_RELEVO_MS = 10_000
/**
 * The pause before the first copy is tried again; short, because a reload without network and without the copy would
 * show the browser's error page.
 */
const PRIMERA_PAUSA_MS = 30_000
const PAUSA_MAXIMA_MS = 600_000

let intentado = false
let registro: ServiceWorkerRegistration | null = null
/** A new build is installed and waits to take over. */
let esperando = false
const oyentes = new Oyentes()

/** Keeps the staff's screens on the device, so that they open without network. Once per page. */
export function activarModoSinInternet(): void {
  if (intentado || !admiteServiceWorker()) return
  intentado = true
  intentar(PRIMERA_PAUSA_MS)
}

function intentar(pausa: number): void {
  const otraVez = () => void setTimeout(intentar, pausa, Math.min(2 * pausa, PAUSA_MAXIMA_MS))
  registrar().then(
    (nuevo) => vigilar(nuevo, otraVez),
    (causa) => {
      console.warn('[pos] no se pudo registrar el modo sin internet', causa)
      otraVez()
    },
  )
}

async function registrar(): Promise<ServiceWorkerRegistration> {
  const opciones = { scope: '/pos' }
  try {
    return await navigator.serviceWorker.register('/sw', opciones)
  } catch (causa) {
    // A host that knows the build's files only by their full names answers with a page, which is no script.
    if (!(causa instanceof DOMException) || causa.name !== 'SecurityError') throw causa
    return navigator.serviceWorker.register('/sw.js', opciones)
  }
}

export function admiteServiceWorker(): boolean {
  // The development server has no worker to offer.
  if (import.meta.env.DEV || isNative || typeof window === 'undefined') return false
  return 'serviceWorker' in navigator && /^https?:$/.test(window.location.protocol)
}

/** Has the device look for a new build. */
export function buscarActualizacion(): void {
  registro?.update().catch(() => {
    // Without network there is nothing new; the next look comes soon.
  })
}

export function useVersionEsperando(): boolean {
  return useSyncExternalStore(oyentes.suscribir, () => esperando)
}

/** Reloads this tab into the new build, once its worker has taken over. Other tabs go on undisturbed. */
export async function aplicarNuevaVersion(): Promise<void> {
  const relevado = await Promise.race([
    relevar().then(() => true),
    new Promise<false>((pasar) => setTimeout(pasar, LIMITE_RELEVO_MS, false)),
  ])
  // Chromium sometimes never lets go of the old worker, and the reload would wait for it as well. Without a worker the
  // page comes from the network, and registers the new one; its copies stay on the device.
  if (!relevado && registro?.waiting && (await hayRed())) await registro.unregister()
  window.location.reload()
}

async function relevar(): Promise<void> {
  // Looks for the new worker first: a quick hand may be faster than it, and the page would come back and ask for
  // another reload.
  await registro?.update().catch(() => {})
  const nuevo = registro?.installing ?? registro?.waiting
  if (nuevo) await activar(nuevo)
}

function activar(trabajador: ServiceWorker): Promise<void> {
  return new Promise((listo) => {
    const avanzar = () => {
      if (trabajador.state === 'installed') trabajador.postMessage({ type: 'SKIP_WAITING' })
      if (trabajador.state === 'activated' || trabajador.state === 'redundant') listo()
    }
    trabajador.addEventListener('statechange', avanzar)
    avanzar()
  })
}

function vigilar(nuevo: ServiceWorkerRegistration, otraVez: () => void): void {
  registro = nuevo
  if (registro.waiting) anunciar()
  if (!nuevo.active) vigilarPrimero(nuevo, otraVez)
  seguir(registro.installing)
  registro.addEventListener('updatefound', () => seguir(nuevo.installing))
}

/** A browser forgets a first worker that could not fetch all its files, and does not try again by itself. */
function vigilarPrimero({ installing }: ServiceWorkerRegistration, otraVez: () => void): void {
  if (!installing || installing.state === 'redundant') otraVez()
  installing?.addEventListener('statechange', () => {
    if (installing.state === 'redundant' && !registro?.active) otraVez()
  })
}

function seguir(trabajador: ServiceWorker | null): void {
  trabajador?.addEventListener('statechange', () => {
    // The first worker of a browser waits for nobody and brings nothing new.
    if (trabajador.state === 'installed' && registro?.active) anunciar()
  })
}

function anunciar(): void {
  esperando = true
  oyentes.avisar()
}
