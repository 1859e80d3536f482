import { randomBytes } from 'node:crypto'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { guardarIntegracion, leerIntegracion } from '../functions/_comun/integraciones.ts'
import { pedirAServicio } from '../functions/_comun/pedirAServicio.ts'
import { probarIntegracion } from '../functions/_comun/probarIntegracion.ts'
import { type IdProveedor, PROVEEDORES } from '../functions/_comun/proveedores.ts'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

/**
 * vi.mock is moved above the imports, so its factory can rely only on what vi.hoisted has made.
 * The factory looks up comoServicio at each call, which lets beforeAll put in the real client once
 * the server exists.
 */
const backend = vi.hoisted(() => ({ comoServicio: (): unknown => null }))
vi.mock('../functions/_comun/backend.ts', () => ({ comoServicio: () => backend.comoServicio() }))

const vecina = '00000000-0000-4000-8000-000000000002'
const llave = randomBytes(32).toString('base64')
let local: Taqueria
beforeAll(async () => {
  // Reads process.env at the moment of the call, so a later vi.stubEnv reaches the modules under
  // test.
  vi.stubGlobal('Deno', { env: { get: (nombre: string) => process.env[nombre] } })
  local = await abrirTaqueria()
  const { servidor } = local
  backend.comoServicio = () => servidor.cliente(servidor.claves.servicio)
})
beforeEach(() => {
  // Put back before each test, because one of them changes the key and what the others stored
  // opens only with this one.
  vi.stubEnv('LLAVE_INTEGRACIONES', llave)
})
afterAll(async () => {
  await local.cerrar()
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})

const { empresa } = casa
const consultar = <Fila>(texto: string, ...valores: unknown[]) =>
  local.servidor.base.consultar<Fila>(texto, valores)

const sinProblema = { problema: null, problema_at: null }

test('a restaurant’s keys are read as they were written, and people see no more than their end', async () => {
  expect(await leerIntegracion(empresa, 'stripe')).toBeNull()
  // Two people save at the same moment.
  await Promise.all([
    guardarIntegracion(empresa, 'stripe', { llaves: { secret_key: 'sk_ñandú_123456' } }),
    guardarIntegracion(empresa, 'stripe', { llaves: { webhook_secret: 'corta' } }),
  ])
  // Both keys must be there: a save that wrote back the whole set it had read would lose one of
  // the two. The first also shows that letters outside ASCII survive encryption.
  expect(await leerIntegracion(empresa, 'stripe')).toEqual({
    encendida: false,
    config: {},
    llaves: { secret_key: 'sk_ñandú_123456', webhook_secret: 'corta' },
    ...sinProblema,
  })
  expect(
    await guardarIntegracion(empresa, 'stripe', { llaves: { secret_key: 'sk_otra_654321' } }),
  ).toMatchObject({
    provider: 'stripe',
    secret_hint: { secret_key: { set: true, last4: '4321' }, webhook_secret: { set: true } },
  })
  // Null removes a key, while a key that is not named stays.
  expect(await guardarIntegracion(empresa, 'stripe', { llaves: { webhook_secret: null } })).toMatchObject({
    secret_hint: { secret_key: { set: true, last4: '4321' } },
  })
  // toEqual proves that webhook_secret is gone; the toMatchObject above would let an extra key
  // pass.
  expect((await leerIntegracion(empresa, 'stripe'))?.llaves).toEqual({ secret_key: 'sk_otra_654321' })
})

test('what is stored is of no use in another place, changed, or without the key', async () => {
  await guardarIntegracion(empresa, 'resend', { llaves: { api_key: 're_secreta_1234' } })
  await guardarIntegracion(vecina, 'resend', { llaves: { api_key: 're_vecina_1234' } })
  const [{ value } = { value: '' }] = await consultar<{ value: string }>(
    `select value from company_integration_secrets where company_id = $1 and provider = 'resend'`,
    empresa,
  )
  expect(value).toMatch(/^v1:/)
  expect(value).not.toContain('secreta')
  const poner = (otro: string) =>
    consultar(
      `update company_integration_secrets set value = $2 where company_id = $1 and provider = 'resend'`,
      vecina,
      otro,
    )
  // Both restaurants are encrypted with the same key, yet the value of one does not open in the
  // other's row: it is bound to the place it was written for.
  await poner(value)
  await expect(leerIntegracion(vecina, 'resend')).rejects.toThrow('does not open')
  // Text without the v1: mark is refused with a message of its own and not handed back as if it
  // were a key.
  await poner('re_en_claro')
  await expect(leerIntegracion(vecina, 'resend')).rejects.toThrow('not encrypted')
  vi.stubEnv('LLAVE_INTEGRACIONES', randomBytes(32).toString('base64'))
  await expect(leerIntegracion(empresa, 'resend')).rejects.toThrow('does not open')
  vi.stubEnv('LLAVE_INTEGRACIONES', '')
  await expect(guardarIntegracion(empresa, 'resend', { llaves: { api_key: 'x' } })).rejects.toThrow(
    'Falta la llave',
  )
})

test('a service that cannot be reached is told without the address that holds its key', async () => {
  // Nothing is expected to listen on port 1, so the connection fails at once. catch(String) turns
  // the error into text, in which the query string must not appear.
  const fallo = await pedirAServicio('The map service', 'http://127.0.0.1:1/?key=secreta').catch(String)
  expect(fallo).toMatch(/^Error: The map service did not answer/)
  expect(fallo).not.toContain('secreta')
})

describe('the administration', () => {
  // On an error the function's own response is in error.context, so its JSON body is returned.
  // Callers get a plain object either way and look at `integration` or `error`.
  const pedir = async (quien: Persona, body: object) => {
    const { servidor, cuentas } = local
    const cliente = servidor.cliente(await servidor.token(cuentas[quien]))
    const { data, error } = await cliente.functions.invoke('integrations-save', { body })
    return error ? error.context.json() : data
  }
  // `cambios` is spread last, so a test can add fields to the request, as the one with company_id
  // does.
  const guardar = (provider: string, cambios: object, quien: Persona = 'admin') =>
    pedir(quien, { action: 'save', provider, ...cambios })
  // Has no filter on the company, so a row written for the wrong restaurant would show up.
  const cifradas = (provider: string) =>
    consultar(`select company_id, name, value from company_integration_secrets where provider = $1`, provider)

  test('saves settings and secrets, keeps what is not named, and gets no secret back', async () => {
    // The spaces around both values are trimmed before saving, which is why the hint is 'reta',
    // the end of tok_larga_y_secreta, without the blank.
    const primera = await guardar('labsmobile', {
      config: { username: ' ana@una.mx ', verify_signup: true },
      secret: { token: ' tok_larga_y_secreta ' },
    })
    expect(primera.integration).toEqual({
      provider: 'labsmobile',
      enabled: false,
      config: { username: 'ana@una.mx', verify_signup: true },
      secret_hint: { token: { set: true, last4: 'reta' } },
      updated_at: expect.any(String),
      ...sinProblema,
    })
    const antes = await cifradas('labsmobile')
    expect(JSON.stringify(antes)).not.toContain('secreta')

    // Three ways to treat a field in one request: null removes username, sender is added, and
    // verify_signup stays because it is not named. A token of blanks counts as not given, so the
    // encrypted row must be the same afterwards.
    const cambios = { config: { username: null, sender: 'UNA' }, secret: { token: '  ' }, enabled: true }
    expect((await guardar('labsmobile', cambios)).integration).toMatchObject({
      enabled: true,
      config: { sender: 'UNA', verify_signup: true },
      secret_hint: { token: { set: true, last4: 'reta' } },
    })
    expect(await cifradas('labsmobile')).toEqual(antes)
    // Here null does delete the secret, and its row with it, but the integration remains enabled.
    const sinLlave = await guardar('labsmobile', { secret: { token: null } })
    expect(sinLlave.integration).toMatchObject({ enabled: true, secret_hint: {} })
    expect(await cifradas('labsmobile')).toEqual([])
  })

  test.each([
    ['stripe', { config: { account_id: 'acct_ajena' } }, 'account_id'],
    ['stripe', { config: { account_id: null } }, 'account_id'],
    ['stripe', { secret: { account_id: 'acct_ajena' } }, 'account_id'],
    ['meta_pixel', { config: { pixel_id: 12 } }, 'pixel_id'],
    ['meta_pixel', { config: { pixel_id: '1'.repeat(501) } }, 'demasiado largo'],
    ['messagebird', { config: { originator: 'UNA', verify_signup: 'sí' } }, 'verify_signup'],
    ['kitchen', { secret: { '*': '1234' } }, 'No se conoce'],
    ['api_key', { enabled: true }, 'No se conoce'],
  ])('may not change in %s what is not its own: %j', async (proveedor, cambios, motivo) => {
    // Takes the rows of all restaurants and providers. A refused request must write nothing, not
    // even its valid part, such as the originator sent beside a wrong verify_signup.
    const filas = () => consultar('select * from company_integrations order by company_id, provider')
    const antes = await filas()
    expect((await guardar(proveedor, cambios)).error).toContain(motivo)
    expect(await filas()).toEqual(antes)
  })

  test('is the only one to change them, each in its own restaurant', async () => {
    for (const body of [{ action: 'info' }, { action: 'save', provider: 'mercadopago', enabled: true }]) {
      expect(await pedir('encargado', body)).toEqual({ error: 'No tienes permiso para esto' })
    }
    // The body names the other restaurant, but the row lands in the neighbour's own: the company
    // follows from who is signed in and not from what is sent.
    await guardar('mercadopago', { secret: { access_token: 'APP_USR-1' }, company_id: empresa }, 'vecino')
    expect(await cifradas('mercadopago')).toMatchObject([{ company_id: vecina }])
    expect((await pedir('admin', { action: 'info' })).webhooks.stripe_propio).toContain(empresa)
  })
})

describe('a connection that is tried', () => {
  const preguntado = vi.fn<(url: string, cabeceras: Headers) => Response>()
  // The real fetch is kept before any stub, both for passing requests on and for putting it back.
  const { fetch: red } = globalThis
  beforeEach(() => {
    vi.stubEnv('RESENAS_LLAVE', 'de-la-plataforma')
    preguntado.mockReset()
    // Only https is answered by the mock; other addresses, such as the local server's, go to the
    // real fetch. Headers are taken from the options alone, so those set inside a Request object
    // would not be recorded.
    vi.stubGlobal('fetch', (lugar: string | URL | Request, opciones?: RequestInit) => {
      const url = String(lugar instanceof Request ? lugar.url : lugar)
      return url.startsWith('https:')
        ? Promise.resolve(preguntado(url, new Headers(opciones?.headers)))
        : red(lugar, opciones)
    })
  })
  afterEach(() => {
    // Restores fetch alone, since vi.unstubAllGlobals would also remove the Deno stub that the
    // next tests need.
    vi.stubGlobal('fetch', red)
  })

  // Fills each text field with de/ and its name and each key with mi- and its name, so the
  // expected requests can be worked out. The slash shows whether a value is escaped in a path:
  // de/pixel_id must arrive as de%2Fpixel_id.
  const llenar = (id: IdProveedor) => {
    const { campos, llaves } = PROVEEDORES[id]
    const textos = Object.entries(campos).filter(([, tipo]) => tipo === 'texto')
    return guardarIntegracion(empresa, id, {
      config: Object.fromEntries(textos.map(([clave]) => [clave, `de/${clave}`])),
      llaves: Object.fromEntries(llaves.map((llave) => [llave, `mi-${llave}`])),
    })
  }

  // Each row has the provider, the start of the address and the authorization header. Null stands
  // for no such header, as Headers.get returns null for one that is absent.
  test.each([
    ['stripe', 'https://api.stripe.com/', 'Bearer mi-secret_key'],
    ['mercadopago', 'https://api.mercadopago.com/', 'Bearer mi-access_token'],
    ['resend', 'https://api.resend.com/', 'Bearer mi-api_key'],
    ['labsmobile', 'https://api.labsmobile.com/', `Basic ${btoa('de/username:mi-token')}`],
    ['messagebird', 'https://rest.messagebird.com/', 'AccessKey mi-access_key'],
    ['meta_capi', 'https://graph.facebook.com/v23.0/de%2Fpixel_id?', 'Bearer mi-access_token'],
    ['google_places', 'https://places.googleapis.com/v1/places/de%2Fplace_id?', null],
  ] as const)('shows %s the stored key, and nobody else', async (id, direccion, autorizacion) => {
    // Earlier tests may have left an account for this provider; without it the trial has to fail
    // before any request goes out.
    await consultar(`delete from company_integrations where provider = $1`, id)
    expect(await probarIntegracion(empresa, id)).toMatchObject({ ok: false })
    expect(preguntado).not.toHaveBeenCalled()
    await llenar(id)
    preguntado.mockReturnValue(Response.json({ id: 1 }))
    expect(await probarIntegracion(empresa, id)).toEqual({ ok: true })
    const [url, cabeceras] = preguntado.mock.calls[0] ?? []
    expect(url?.startsWith(direccion)).toBe(true)
    expect(cabeceras?.get('authorization')).toBe(autorizacion)
  })

  test('fails for an account that the services would not use', async () => {
    const faltan = { ok: false, detail: 'Faltan datos: complétalos y guarda.' }
    await llenar('stripe')
    // The secret key is still there, but an account without its webhook secret counts as
    // incomplete. The same holds for resend without a sender address below, and neither may cause
    // a request.
    await guardarIntegracion(empresa, 'stripe', { llaves: { webhook_secret: null } })
    expect(await probarIntegracion(empresa, 'stripe')).toEqual(faltan)
    await llenar('resend')
    await guardarIntegracion(empresa, 'resend', { config: { email_from: null } })
    expect(await probarIntegracion(empresa, 'resend')).toEqual(faltan)
    expect(preguntado).not.toHaveBeenCalled()

    await guardarIntegracion(empresa, 'resend', { config: { email_from: 'hola@una.mx' } })
    const conDominio = (status: string) => {
      preguntado.mockReturnValue(Response.json({ data: [{ name: 'una.mx', status }] }))
      return probarIntegracion(empresa, 'resend')
    }
    expect(await conDominio('pending')).toMatchObject({
      detail: expect.stringContaining('no está verificado'),
    })
    expect(await conDominio('verified')).toEqual({ ok: true })
  })

  test('tells why it failed without the words of the service, which may repeat the key', async () => {
    const probar = async (id: IdProveedor, status: number, cuerpo: object) => {
      await llenar(id)
      preguntado.mockReturnValue(Response.json(cuerpo, { status }))
      return probarIntegracion(empresa, id)
    }
    const rechazada = { ok: false, detail: 'El servicio no aceptó los datos guardados. Revísalos.' }
    // The service's message repeats the stored key, so the detail must be the fixed sentence and
    // nothing from the body.
    expect(
      await probar('meta_capi', 400, { error: { message: 'Malformed access token mi-access_token' } }),
    ).toEqual(rechazada)
    // Here the refusal is in the body under a status of 200, so the status alone does not decide.
    expect(await probar('labsmobile', 200, { code: '401' })).toEqual(rechazada)
    expect(await probar('stripe', 503, {})).toMatchObject({
      ok: false,
      detail: expect.stringContaining('más tarde'),
    })
    // A 401 that calls the key restricted still shows that the service knows it, so the trial
    // succeeds.
    expect(await probar('resend', 401, { name: 'restricted_api_key' })).toEqual({ ok: true })
    // The ellipsis cannot be put in an HTTP header, so the request fails while it is being built.
    // That must read as a refused key and not as a service that is down.
    await guardarIntegracion(empresa, 'stripe', { llaves: { secret_key: 'sk_live_…1234' } })
    expect(await probarIntegracion(empresa, 'stripe')).toEqual(rechazada)
  })

  test('leaves a note on the integration, until the service takes its account again or another one is saved', async () => {
    const problema = async () => (await leerIntegracion(empresa, 'meta_capi'))?.problema
    const probar = (status: number) => {
      preguntado.mockReturnValue(Response.json({}, { status }))
      return probarIntegracion(empresa, 'meta_capi')
    }
    await llenar('meta_capi')
    // A 503 says nothing about the key, so it leaves no note; the 401 after it does, and a 200
    // clears it.
    await probar(503)
    expect(await problema()).toBeNull()
    await probar(401)
    expect(await problema()).toBe('llave_rechazada')
    await probar(200)
    expect(await problema()).toBeNull()
    await probar(401)
    // Saving is enough to clear the note: llenar writes the same values again and no trial
    // follows.
    await llenar('meta_capi')
    expect(await problema()).toBeNull()
  })
})
