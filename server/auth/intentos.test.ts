import { expect, test, vi } from 'vitest'
import { alta, aplicacionCon, clave, clienteCon, correoNuevo, entrar, servidor } from './pruebas/cuentas.ts'

/** The work on this password ends when a test says so: whoever waits behind it would wait for good. */
const { lenta, pendientes } = vi.hoisted(() => ({
  lenta: 'una-clave-lenta',
  pendientes: new Set<() => void>(),
}))
vi.mock('node:crypto', async (original) => {
  const real = await original<typeof import('node:crypto')>()
  const scrypt = (...trabajo: Parameters<typeof real.scrypt>) => {
    const [contrasena, , largo, , listo] = trabajo
    if (contrasena === lenta) pendientes.add(() => listo(null, Buffer.alloc(largo)))
    else real.scrypt(...trabajo)
  }
  return { ...real, scrypt }
})

/** Signs in while the others’ passwords are being worked on, and then has those done. */
async function entrarEntreOtros<T>(email: string, otros: Promise<T>[]): Promise<T[]> {
  await vi.waitUntil(() => pendientes.size > 0)
  await entrar(email)
  const seguir = setInterval(() => {
    for (const hacer of pendientes) {
      pendientes.delete(hacer)
      hacer()
    }
  })
  try {
    return await Promise.all(otros)
  } finally {
    clearInterval(seguir)
  }
}

test('guessing is stopped for the guesser, not for the owner', async () => {
  const { email } = await alta()
  const desde = (direccion: string) => ({ 'x-forwarded-for': direccion })
  const intruso = clienteCon({}, desde('203.0.113.9'))
  const intentos = await Promise.all(
    Array.from({ length: 32 }, () => intruso.auth.signInWithPassword({ email, password: 'adivino' })),
  )
  expect(intentos.filter(({ error }) => error?.status === 429)).toHaveLength(2)
  expect((await intruso.auth.signInWithPassword({ email, password: clave })).error?.status).toBe(429)
  await entrar(email)

  // From many addresses, while the owner is on the road.
  const galletas = (respuesta: Response) => respuesta.headers.getSetCookie().join(';').split(';')[0] ?? ''
  const pedir = (cabeceras: Record<string, string>, password = clave) =>
    aplicacionCon({}).request('http://localhost/auth/v1/token?grant_type=password', {
      method: 'POST',
      headers: { origin: 'http://localhost', ...cabeceras },
      body: JSON.stringify({ email, password }),
    })
  const cookie = galletas(await pedir(desde('203.0.113.50')))
  // The other tries up to a hundred, without waiting for them.
  await servidor.base.ejecutar('update auth.limites set veces = 100 where veces >= 30')
  const deViaje = desde('203.0.113.52')
  for (let i = 0; i < 5; i++) expect((await pedir(deViaje, 'adivino')).status).toBe(400)
  expect((await pedir(deViaje)).status).toBe(429)
  // A cookie that names an address at which the account is in use is none of its devices.
  expect((await pedir({ ...deViaje, cookie: 'dispositivo=203.0.113.50' })).status).toBe(429)
  expect((await pedir({ ...deViaje, cookie })).status).toBe(200)
  expect((await pedir(desde('203.0.113.53'))).status).toBe(200)
})

test('a guest who guesses on the restaurant’s Wi-Fi locks out nobody who works there', async () => {
  const wifi = { 'x-forwarded-for': '203.0.113.20' }
  const [cajera, nuevo] = [await alta(), await alta()]
  const entrarPorWifi = async ({ email }: { email: string }, password = clave) => {
    const { auth } = clienteCon({}, wifi)
    const { error } = await auth.signInWithPassword({ email, password })
    if (!error) await auth.signOut()
    return error?.code
  }
  expect(await entrarPorWifi(cajera)).toBeUndefined()
  const invitado = clienteCon({}, wifi).auth
  await Promise.all(
    Array.from({ length: 10 }, () => invitado.signInWithPassword({ email: correoNuevo(), password: 'x' })),
  )
  // The other ninety, without waiting for them.
  await servidor.base.ejecutar('update auth.limites set veces = 100 where veces = 10')
  expect(await entrarPorWifi(nuevo)).toBe('over_request_rate_limit')
  // The same refusal for both, or it would tell who works there.
  expect(await entrarPorWifi(cajera, 'equivocada')).toBe('over_request_rate_limit')
  expect(await entrarPorWifi(cajera)).toBeUndefined()
})

test('the networks of one line count together, and wait in one line', async () => {
  const { email } = await alta()
  const intentos = Array.from({ length: 60 }, async (_, red) => {
    const { auth } = clienteCon({}, { 'x-forwarded-for': `2001:db8:7:${red.toString(16)}::1` })
    const { error } = await auth.signInWithPassword({ email: correoNuevo(), password: lenta })
    return error?.code
  })
  expect(new Set(await entrarEntreOtros(email, intentos))).toEqual(new Set(['invalid_credentials']))
  // The other ones up to five hundred, without waiting for them.
  await servidor.base.ejecutar('update auth.limites set veces = 500 where veces = 60')
  const otra = clienteCon({}, { 'x-forwarded-for': '2001:db8:7:ffff::1' }).auth
  const { error } = await otra.signInWithPassword({ email: correoNuevo(), password: 'x' })
  expect(error?.code).toBe('over_request_rate_limit')
})

test('a flood of sign-ups is cut off before it costs anything, and nobody signs in behind it', async () => {
  const { email } = await alta()
  const visitante = clienteCon({}, { 'x-forwarded-for': '203.0.113.30' })
  const intentos = Array.from({ length: 100 }, async () => {
    const { error } = await visitante.auth.signUp({ email: correoNuevo(), password: lenta })
    return error?.code
  })
  const codigos = await entrarEntreOtros(email, intentos)
  expect(codigos.filter((codigo) => codigo === 'over_request_rate_limit')).toHaveLength(40)
})
