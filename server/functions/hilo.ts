import { once } from 'node:events'
import { createServer } from 'node:http'
import { pathToFileURL } from 'node:url'
import { MessageChannel, parentPort, workerData } from 'node:worker_threads'
import { getRequestListener } from '@hono/node-server'
import type { TrabajoAparte } from './aparte.ts'
import { prepararModulos } from './modulos.ts'
import type { Encargo, PedidoAparte } from './obrero.ts'
import { ahora } from './reloj.ts'

// Runs inside a thread of its own: loads one function of the project and serves it on the given socket.
const { nombre, archivo, fuentes, zocalo, latido } = workerData as Encargo

const latir = () => {
  latido[0] = ahora()
  latido[1] = process.memoryUsage().external
}
latir()
setInterval(latir, 100).unref()

prepararModulos(fuentes)

let manejador: Deno.Manejador | undefined
Object.assign(globalThis, {
  Deno: {
    serve(...argumentos: unknown[]) {
      manejador = argumentos.find((uno): uno is Deno.Manejador => typeof uno === 'function')
    },
    env: { get: (clave: string) => process.env[clave] },
  },
  async hacerAparte(trabajo: TrabajoAparte) {
    const { port1, port2 } = new MessageChannel()
    parentPort?.postMessage({ trabajo, vuelta: port2 } satisfies PedidoAparte, [port2])
    const [{ hecho, fallo }] = await once(port1, 'message')
    if (fallo) throw new Error(fallo)
    return hecho
  },
})

await import(pathToFileURL(archivo).href)
if (!manejador) throw new Error(`The function ${nombre} never calls Deno.serve`)
const atender = manejador

// A promise that fails after its request was answered concerns no other request.
process.on('unhandledRejection', (causa) => console.error(`Function ${nombre}, after its answer:`, causa))
process.on('uncaughtException', (causa) => console.error(`Function ${nombre}, after its answer:`, causa))

const oyente = getRequestListener(
  async (peticion) => {
    try {
      return await atender(peticion)
    } catch (causa) {
      console.error(`Function ${nombre}:`, causa)
      return new Response('Internal Server Error', { status: 500 })
    }
  },
  { overrideGlobalObjects: false },
)
// The server in front decides how long a request may take, and reuses connections as it likes.
createServer({ keepAliveTimeout: 0, requestTimeout: 0, headersTimeout: 0 }, oyente).listen(zocalo, () =>
  parentPort?.postMessage('listo'),
)
