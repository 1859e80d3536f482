import { once } from 'node:events'
import { type AddressInfo, createServer } from 'node:net'

/** A port of this machine that nobody listens on now. */
export async function puertoLibre(): Promise<number> {
  const prueba = createServer().listen(0, '127.0.0.1')
  await once(prueba, 'listening')
  const { port } = prueba.address() as AddressInfo
  prueba.close()
  return port
}
