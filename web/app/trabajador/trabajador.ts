import { type Archivo, Precarga } from '@/app/trabajador/Precarga.ts'
import { esPaginaDeTrabajo, responderPagina } from '@/app/trabajador/responderPagina.ts'

// The service worker that opens the staff's screens without network. The build writes the list of files into it.

interface Evento extends Event {
  waitUntil(tarea: Promise<unknown>): void
}

interface Peticion extends Evento {
  readonly request: Request
  respondWith(respuesta: Promise<Response>): void
}

interface Trabajador {
  skipWaiting(): Promise<void>
  addEventListener(nombre: 'install' | 'activate', oyente: (evento: Evento) => void): void
  addEventListener(nombre: 'fetch', oyente: (evento: Peticion) => void): void
  addEventListener(nombre: 'message', oyente: (evento: MessageEvent) => void): void
}

declare const self: Trabajador
declare const __PRECARGA__: readonly Archivo[]

const precarga = new Precarga(__PRECARGA__)

self.addEventListener('install', (evento) => evento.waitUntil(precarga.llenar()))
self.addEventListener('activate', (evento) => evento.waitUntil(precarga.limpiar()))

// A new build waits until somebody asks for it: it never changes the screens under a cashier's hands.
self.addEventListener('message', (evento) => {
  if (evento.data?.type === 'SKIP_WAITING') void self.skipWaiting()
})

self.addEventListener('fetch', (evento) => {
  const { request } = evento
  if (request.method !== 'GET') return
  const { origin, pathname } = new URL(request.url)
  if (origin !== location.origin) return
  if (request.mode === 'navigate') {
    if (esPaginaDeTrabajo(pathname)) evento.respondWith(responderPagina(request, precarga))
  } else if (precarga.tiene(pathname)) {
    evento.respondWith(precarga.responder(request))
  }
})
