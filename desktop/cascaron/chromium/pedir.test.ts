/*
 * Runs `pedir` against a bare TCP server that writes prepared bytes, so cookies, redirects and
 * statuses reach the client exactly as spelled here. Each path picks one answer, and the
 * assertions look at what survives the conversion to a `Response`.
 */
import { createServer } from 'node:net'
import { expect, test } from 'vitest'
import { pedir } from './pedir.ts'

const RESPUESTAS: Readonly<Record<string, string>> = {
  '/galletas': '200 OK\r\nset-cookie: a=1\r\nset-cookie: b=2\r\ncontent-length: 4\r\n\r\nhola',
  '/salto': '302 Found\r\nlocation: https://malo.test/\r\ncontent-length: 0\r\n\r\n',
  '/nada': '204 No Content\r\n\r\n',
  '/rara': '999 Denied\r\ncontent-length: 0\r\n\r\n',
}

test('an answer is passed on as it is, and one that no page could be given fails like a missing network', async () => {
  const servidor = createServer((conexion) =>
    conexion.once('data', (pedido) => {
      const camino = String(pedido).split(' ')[1] ?? ''
      conexion.end(`HTTP/1.1 ${RESPUESTAS[camino]}`)
    }),
  )
  // Port 0 lets the system pick a free one, which is read back from `address()` once the server
  // listens.
  await new Promise<void>((listo) => servidor.listen(0, '127.0.0.1', listo))
  try {
    const direccion = servidor.address()
    const puerto = typeof direccion === 'object' ? direccion?.port : 0
    const ir = (camino: string) => pedir(new Request(`http://caja.localhost:${puerto}${camino}`))
    const galletas = await ir('/galletas')
    expect([galletas.headers.getSetCookie(), await galletas.text()]).toEqual([['a=1', 'b=2'], 'hola'])
    const salto = await ir('/salto')
    expect([salto.status, salto.headers.get('location')]).toEqual([302, 'https://malo.test/'])
    expect((await ir('/nada')).body).toBeNull()
    // `Response` accepts statuses from 200 to 599, so 999 makes its constructor throw, and that
    // has to arrive as a rejected promise.
    await expect(ir('/rara')).rejects.toThrow('status')
  } finally {
    servidor.close()
  }
})
