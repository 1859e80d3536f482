import { createServer } from 'node:http'
import { registerHooks } from 'node:module'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { parentPort, workerData } from 'node:worker_threads'
import { getRequestListener } from '@hono/node-server'
import type { Encargo } from './obrero.ts'
import { ahora } from './reloj.ts'

// Runs inside a thread of its own: loads one function of the project and serves it on the given socket.
const { nombre, archivo, fuentes, zocalo, latido } = workerData as Encargo

const latir = () => {
  latido[0] = ahora()
  latido[1] = process.memoryUsage().external
}
latir()
setInterval(latir, 100).unref()

registerHooks({
  resolve(pedido, contexto, seguir) {
    const paquete = /^(?:npm|jsr):\/?((?:@[^/]+\/)?[^/@]+)(?:@[^/]+)?(\/.+)?$/.exec(pedido)
    if (!paquete) return seguir(pedido, contexto)
    return seguir(`${paquete[1]}${paquete[2] ?? ''}`, { ...contexto, parentURL: import.meta.url })
  },
  load(url, contexto, seguir) {
    const source = url.startsWith('file:') ? fuentes.get(fileURLToPath(url)) : undefined
    return source === undefined
      ? seguir(url, contexto)
      : { source, format: contexto.format ?? 'module-typescript', shortCircuit: true }
  },
})

let manejador: Deno.Manejador | undefined
Object.assign(globalThis, {
  Deno: {
    serve(...argumentos: unknown[]) {
      manejador = argumentos.find((uno): uno is Deno.Manejador => typeof uno === 'function')
    },
    env: { get: (clave: string) => process.env[clave] },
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
