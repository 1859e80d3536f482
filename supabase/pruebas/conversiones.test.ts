/*
 * Runs a local HTTP server in place of the ads' service and checks what reaches it after guest
 * orders go through the public menu function. The server puts each request in `avisos`, which both
 * tests share and nothing empties. So the first test has to run before any other order is told, as
 * it expects exactly one notice, and it leaves the integration switched on for the second.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

let local: Taqueria
/** What the ads' service was told. */
const avisos: object[] = []
const servicio = createServer(async (peticion, respuesta) => {
  let cuerpo = ''
  for await (const parte of peticion) cuerpo += parte
  avisos.push({ ruta: peticion.url, llave: peticion.headers.authorization, ...JSON.parse(cuerpo) })
  respuesta.end('{}')
})
beforeAll(async () => {
  await new Promise<void>((listo) => servicio.listen(0, '127.0.0.1', listo))
  // Port 0 lets the system choose a free port, so the address is known only after listening. It is
  // set before the restaurant opens.
  process.env.META_URL = `http://127.0.0.1:${(servicio.address() as AddressInfo).port}`
  local = await abrirTaqueria()
})
afterAll(async () => {
  delete process.env.META_URL
  await local.cerrar()
  await new Promise((listo) => servicio.close(listo))
})

async function guardar(cambios: object): Promise<void> {
  const { servidor, cuentas } = local
  const admin = servidor.cliente(await servidor.token(cuentas.admin))
  const body = { action: 'save', provider: 'meta_capi', ...cambios }
  expect((await admin.functions.invoke('integrations-save', { body })).error).toBeNull()
}

async function pedir(llave = crypto.randomUUID()): Promise<string> {
  const respuesta = await fetch(
    `${local.servidor.url}/functions/v1/public-menu?action=guest_order&company=${casa.empresa}`,
    {
      method: 'POST',
      headers: { 'user-agent': 'Telefono', origin: 'http://una.localhost' },
      body: JSON.stringify({
        solicitud_key: `pedido-${llave}`,
        branch: casa.centro,
        order_type: 'pickup',
        items: [{ product_id: casa.taco, quantity: 2 }],
        guest: { name: 'Carla', phone: '55 8765 4321' },
        payment_method: 'efectivo',
        fbp: 'fb.1.2.3',
        fbc: null,
      }),
    },
  )
  return ((await respuesta.json()) as { order_id: string }).order_id
}

test('a purchase on the site reaches the restaurant’s account at Meta once that is switched on', async () => {
  await guardar({ config: { pixel_id: '1234567' }, secret: { access_token: 'mi-llave' } })
  // Settings and key are saved but not yet enabled. This order goes through, and the single notice
  // awaited below belongs to the next one.
  expect(await pedir()).toEqual(expect.any(String))
  await guardar({ enabled: true })
  const pedido = await pedir()
  await expect.poll(() => avisos).toHaveLength(1)
  // `toMatchObject` lets extra fields pass, so a phone number has to be looked for separately.
  expect(avisos[0]).toMatchObject({
    ruta: '/v23.0/1234567/events',
    llave: 'Bearer mi-llave',
    data: [
      {
        event_name: 'Purchase',
        event_id: pedido,
        event_source_url: 'http://una.localhost',
        user_data: { client_user_agent: 'Telefono', fbp: 'fb.1.2.3' },
        custom_data: { value: 200, currency: 'MXN' },
      },
    ],
  })
  // The checkout tells guests that their number is used for the order alone.
  expect(JSON.stringify(avisos)).not.toContain('"ph"')
})

test('one purchase is told a few times at most, however often it is sent', async () => {
  const llave = crypto.randomUUID()
  const primero = await pedir(llave)
  // Six requests share one key, and three notices are expected. The later order is awaited first,
  // which gives surplus notices time to arrive.
  for (let vez = 0; vez < 5; vez++) await pedir(llave)
  const ultimo = await pedir()
  const veces = (pedido: string) => avisos.filter((aviso) => JSON.stringify(aviso).includes(pedido)).length
  await expect.poll(() => veces(ultimo)).toBe(1)
  await expect.poll(() => veces(primero)).toBe(3)
})
