/*
 * Puts a small proxy in front of the test server, either complete or careless, and compares what
 * revisarEntrada reports about each. Both cases share one server, while each opens its own proxy
 * on a free port and closes it before a second check.
 */
import { once } from 'node:events'
import { createServer, request, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { revisarEntrada } from './entrada.ts'
import { abrirServidorDePrueba, type ServidorDePrueba } from './pruebas/servidor.ts'

let servidor: ServidorDePrueba
beforeAll(async () => {
  servidor = await abrirServidorDePrueba()
})
afterAll(() => servidor.cerrar())

/** Stands before the server as proxies do, with what nginx leaves out unless it is told, or with all of it. */
async function abrirProxy(completo: boolean): Promise<Server> {
  const proxy = createServer((pedido, respuesta) => {
    if (!completo && Number(pedido.headers['content-length']) > 1_000_000) {
      return void respuesta.writeHead(413).end()
    }
    const { upgrade, connection, ...dePaso } = pedido.headers
    const headers = completo
      ? { ...dePaso, 'x-forwarded-for': '203.0.113.7', 'x-forwarded-proto': 'https' }
      : { ...dePaso, host: `127.0.0.1:${servidor.puerto}` }
    const alla = request(`${servidor.url}${pedido.url}`, { method: pedido.method ?? 'GET', headers })
    alla.once('response', (de) => de.pipe(respuesta.writeHead(de.statusCode ?? 500, de.headers)))
    alla.once('error', () => respuesta.destroy())
    pedido.pipe(alla)
  })
  // Node hands requests with Expect: 100-continue to this event instead of the handler above, so
  // the announced upload of 95,000,000 bytes is decided here.
  proxy.on('checkContinue', (_, respuesta) => {
    if (completo) respuesta.writeContinue()
    else respuesta.writeHead(413).end()
  })
  // Without this listener no 101 comes back, and the WebSocket fails to open.
  if (completo) {
    proxy.on('upgrade', (pedido, conexion) => {
      conexion.on('error', () => {})
      const alla = request(`${servidor.url}${pedido.url}`, { headers: pedido.headers }).end()
      alla.once('upgrade', ({ rawHeaders }, otra) => {
        // Names and values alternate in rawHeaders: even places hold a name, odd ones its value.
        const cabeceras = rawHeaders.map((dato, i) => (i % 2 ? `${dato}\r\n` : `${dato}: `)).join('')
        conexion.write(`HTTP/1.1 101 Switching Protocols\r\n${cabeceras}\r\n`)
        otra.on('error', () => {})
        otra.pipe(conexion).pipe(otra)
      })
    })
  }
  await once(proxy.listen(0, '127.0.0.1'), 'listening')
  return proxy
}

test.each([
  [true, []],
  [false, [/Host/, /X-Forwarded-For/, /websockets/, /uploads/]],
])(
  'a proxy that passes everything on (%s) is told apart from one that only hands requests over',
  async (completo, faltas) => {
    const proxy = await abrirProxy(completo)
    // Over plain http nothing is said about X-Forwarded-Proto, hence four complaints and not five.
    const sitio = new URL(`http://localhost:${(proxy.address() as AddressInfo).port}`)
    expect(await revisarEntrada(sitio, servidor.claves.publica)).toEqual(
      faltas.map((falta) => expect.stringMatching(falta)),
    )
    // Closing alone refuses new connections; one kept alive could still carry the second check.
    proxy.closeAllConnections()
    proxy.close()
    expect(await revisarEntrada(sitio, servidor.claves.publica)).toEqual([
      expect.stringMatching(/does not lead here/),
    ])
  },
)
