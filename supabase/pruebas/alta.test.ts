/*
 * Sends the form that opens a restaurant to the signup-company function and follows the result
 * through the mail, the login and the database. solicitud fills in a form, registrar posts it,
 * enlacePara finds the link in the mail that the test server received, and abrirEnlace uses it and
 * returns a client with that session. Many tests send a form again with one thing changed; what
 * happens then depends on the password and on whether the address has been confirmed meanwhile.
 * One server serves them all, so each form gets its own name and address unless a test sets them.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { enlaceRecibido } from '../../server/pruebas/enlaceRecibido.ts'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../../server/pruebas/servidor.ts'

let servidor: ServidorDePrueba
beforeAll(async () => {
  servidor = await abrirServidorDePrueba('supabase')
})
afterAll(() => servidor.cerrar())
// All forms come from the same local connection and count against its limit. Without this, the
// earlier tests would use up what the later ones need.
beforeEach(() => servidor.base.consultar('delete from privado.intentos'))

let cuenta = 0
/**
 * The counter goes up in slug and is read again in email, so both carry the same number; the order
 * of the two lines matters. What is in datos wins, but the counter has moved on even then.
 */
const solicitud = (datos: object = {}) => ({
  restaurant_name: 'Café Niño',
  slug: `cafe-nino-${++cuenta}`,
  owner_name: 'Ana Luz',
  email: `ana${cuenta}@prueba.test`,
  password: 'ocho 8888',
  phone: '300 123 4567',
  city: '',
  country: 'CO',
  timezone: 'America/Bogota',
  currency: 'COP',
  accept_terms: true,
  website: '',
  ...datos,
})

/** Sends the form as the platform's page does. */
async function registrar(datos: object): Promise<{ status: number; cuerpo: Record<string, unknown> }> {
  // Status and body are returned together, because some refusals are told apart by the one and
  // some by the other.
  const respuesta = await fetch(`${servidor.url}/functions/v1/signup-company`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', origin: `http://localhost:${servidor.puerto}` },
    body: JSON.stringify(datos),
  })
  return { status: respuesta.status, cuerpo: (await respuesta.json()) as Record<string, unknown> }
}

/**
 * Returns the whole answer, so that a test can read either the session or the reason for a
 * refusal.
 */
const entrar = async ({ email, password }: { email: string; password: string }) =>
  servidor.cliente().auth.signInWithPassword({ email, password })

const filas = (consulta: string, ...valores: unknown[]) => servidor.base.consultar(consulta, valores)

const enlacePara = async (correo: string) => new URL(await enlaceRecibido(servidor.carpetaDatos, correo))
/** Opens the account by the link in its mail, as the page does. */
async function abrirEnlace(correo: string, type: 'signup' | 'recovery' = 'signup') {
  // The token in the link is handed over as the hash, with the kind of mail it came in; a recovery
  // link needs type 'recovery'. If it is refused there is no session, and the client returned is a
  // visitor's.
  const token_hash = (await enlacePara(correo)).searchParams.get('token') ?? ''
  const { data } = await servidor.cliente().auth.verifyOtp({ type, token_hash })
  return servidor.cliente(data.session?.access_token)
}

test('a restaurant opens with what it needs, and its administrator comes in by the link in the mail', async () => {
  const alta = solicitud({ slug: 'cafe-nino', city: 'Bogotá' })
  const login_url = `http://cafe-nino.localhost:${servidor.puerto}/pos`
  expect(await registrar(alta)).toEqual({
    status: 200,
    cuerpo: { ok: true, slug: 'cafe-nino', login_url, email_sent: true },
  })
  // The password is right, but the address has not been proven yet.
  expect((await entrar(alta)).error?.code).toBe('email_not_confirmed')

  // The redirect is not followed: what counts is that it leads to the restaurant's own address,
  // with the token behind the #, a part that browsers do not send to a server.
  const abierto = await fetch(await enlacePara(alta.email), { redirect: 'manual' })
  expect(abierto.headers.get('location')).toContain(`${login_url}#token_hash=`)
  await abrirEnlace(alta.email)
  const { data } = await entrar(alta)
  const suyo = servidor.cliente(data.session?.access_token)
  expect((await suyo.rpc('onboarding_estado')).data).toMatchObject({
    nombre: 'Café Niño',
    es_admin: true,
    completado: false,
    // His own number is nobody's business: the site would show it.
    contact: { city: 'Bogotá' },
  })
  // Locale and tax rate are not in the form: they follow from the country.
  expect((await suyo.from('companies').select('country, timezone, currency, locale, tax_rate')).data).toEqual(
    [{ country: 'CO', timezone: 'America/Bogota', currency: 'COP', locale: 'es-CO', tax_rate: 0.08 }],
  )
  const { data: ajustes } = await suyo.from('business_settings').select('web_enabled, envio_gratis')
  expect(ajustes).toEqual([{ web_enabled: true, envio_gratis: false }])
  expect((await suyo.from('user_branches').select('user_id')).data).toHaveLength(1)
  // The whole log is compared, which works because this test runs first and has opened one
  // restaurant so far.
  expect(await filas('select action, target, actor_email, details from platform_audit')).toEqual([
    {
      action: 'empresa.alta',
      target: 'cafe-nino',
      actor_email: alta.email,
      details: { pais: 'CO', acepta_terminos: true },
    },
  ])

  const tarde = solicitud({ slug: 'cafe-nino' })
  expect(await registrar(tarde)).toMatchObject({
    status: 409,
    cuerpo: {
      code: 'slug_unavailable',
      reason: 'taken',
      suggestions: ['cafe-nino-restaurante', 'cafe-nino-oficial', 'somos-cafe-nino'],
    },
  })
  // The refused form has left no account: the login fails as for an unknown address, not as for an
  // unconfirmed one.
  expect((await entrar(tarde)).error?.code).toBe('invalid_credentials')
  // Written in capitals it is still the same address.
  const conSuCorreo = { ...tarde, email: alta.email.toUpperCase() }
  expect(await registrar({ ...conSuCorreo, slug: 'otro-cafe' })).toMatchObject({
    status: 400,
    cuerpo: { code: 'email_works' },
  })
  // A form that opens nothing would tell without a trace which addresses have an account.
  for (const malo of [{ slug: 'cafe-nino' }, { country: 'XX' }, { restaurant_name: 'T\u0251vrix Soporte' }]) {
    // Each faulty form goes out twice, with an address that has no account and with one that does.
    // Status and body must be equal, or the difference would tell which is which.
    const desconocido = await registrar({ ...tarde, ...malo, email: 'nadie@prueba.test' })
    expect(await registrar({ ...conSuCorreo, ...malo })).toEqual(desconocido)
    expect(desconocido.status).toBeGreaterThan(399)
  }
})

test('a form that comes again opens no second restaurant; until the address is proven its last state counts', async () => {
  const alta = solicitud()
  // Sent at the same moment, as by a double click: both get a good answer, and the query below
  // shows that there is one restaurant.
  const juntas = await Promise.all([registrar(alta), registrar(alta)])
  expect(juntas.map(({ status }) => status)).toEqual([200, 200])
  expect(await registrar({ ...alta, slug: 'otra-calle', country: 'PE' })).toMatchObject({
    cuerpo: { ok: true, slug: 'otra-calle' },
  })
  // One line for each restaurant under this address, so a second one would show as a second line.
  // Currency and bonus show that the change of country reached the settings too.
  const abiertas = `select c.slug, c.currency, (select count(*)::int from branches where company_id = c.id) as sucursales,
    (select k.bono_bienvenida::float from club_config k where k.company_id = c.id) as bono
    from companies c join profiles p on p.company_id = c.id where p.email = $1`
  expect(await filas(abiertas, alta.email)).toEqual([
    // What Mexicans get 50 pesos for.
    { slug: 'otra-calle', currency: 'PEN', sucursales: 1, bono: 10 },
  ])
  // Somebody else who writes the same address.
  expect(await registrar({ ...alta, slug: 'ajena', password: 'otra 8888' })).toMatchObject({
    cuerpo: { code: 'email_exists' },
  })
  // The other password was refused, and the name it asked for has not replaced anything. Until the
  // address is confirmed, the password tells whether it is the same person.
  expect(await filas(abiertas, alta.email)).toMatchObject([{ slug: 'otra-calle' }])
})

test('whoever mistyped the mail address corrects it and keeps the name; the wrong one leads in no more', async () => {
  const alta = solicitud({ slug: 'dona-lupe' })
  await registrar(alta)
  // Fetched before the correction, to be tried after it.
  const enlaceAjeno = await enlacePara(alta.email)
  const correcta = { ...alta, email: 'lupe@prueba.test', mistyped_email: alta.email }
  // Naming the earlier address is not enough without its password: the answer is that of a name
  // already taken.
  expect(await registrar({ ...correcta, password: 'de otro 8' })).toMatchObject({
    cuerpo: { code: 'slug_unavailable' },
  })
  expect(await registrar(correcta)).toMatchObject({
    cuerpo: { ok: true, slug: 'dona-lupe', email_sent: true },
  })
  // The link sent to the mistyped address has lost its force, so whoever receives that mail cannot
  // get into the restaurant.
  const ajeno = await fetch(enlaceAjeno, { redirect: 'manual' })
  expect(ajeno.headers.get('location')).toContain('otp_expired')

  // A correction that is refused takes nothing away.
  const deOtroEquipo = solicitud({ password: alta.password })
  // Another restaurant with the same password, confirmed, so the correction fails because of the
  // new address and not because of the password.
  await registrar(deOtroEquipo)
  await abrirEnlace(deOtroEquipo.email)
  expect(
    await registrar({ ...correcta, email: deOtroEquipo.email, mistyped_email: correcta.email }),
  ).toMatchObject({ cuerpo: { code: 'email_works' } })
  // The restaurant is still there: the old registration must not be removed before the new address
  // has been accepted.
  expect(await filas('select slug from companies where slug = $1', 'dona-lupe')).toHaveLength(1)
  // Whoever only names the other form's address does not learn who has an account.
  expect(
    await registrar({
      ...correcta,
      email: deOtroEquipo.email,
      mistyped_email: correcta.email,
      password: 'de otro 8',
    }),
  ).toMatchObject({ cuerpo: { code: 'slug_unavailable' } })

  // Confirmed, it belongs to whoever confirmed it.
  await abrirEnlace(correcta.email)
  // The password is right here; the correction is refused because the address has been confirmed.
  const tarde = { ...alta, email: 'otra@prueba.test', mistyped_email: correcta.email }
  expect(await registrar(tarde)).toMatchObject({ cuerpo: { code: 'slug_unavailable' } })
})

test('of those who want one address at the same moment one gets it, and the others leave no account', async () => {
  const todos = Array.from({ length: 4 }, () => solicitud({ slug: 'la-esquina' }))
  // An answer without a code counts as 'ok'. Which of the four wins is left to chance, so the
  // codes are sorted before they are compared.
  const codigos = (await Promise.all(todos.map(registrar))).map(({ cuerpo }) => cuerpo.code ?? 'ok')
  expect(codigos.toSorted()).toEqual(['ok', ...Array(3).fill('slug_unavailable')])
  const correos = todos.map(({ email }) => email)
  // A select without columns still gives one row for each match, which is enough to count them.
  expect(await filas('select from auth.users where email = any ($1)', correos)).toHaveLength(1)
})

test('what is missing is named, and nothing is left behind', async () => {
  // Each case spoils a good form and lists the fields to be named, in that order. For instance, '
  // x ' is one letter without its spaces, the phone number has six digits, 'siete 7' has seven
  // characters, and 'true' is a text and not a yes.
  const casos: [object, string[]][] = [
    [{ restaurant_name: ' x ', phone: '(55) 12-34' }, ['restaurant_name', 'phone']],
    [{ email: 'ana@prueba', password: 'siete 7' }, ['email', 'password']],
    [{ accept_terms: 'true' }, ['accept_terms']],
    [{ country: 'FR' }, ['country']],
    [{ slug: 'Caja' }, ['slug']],
    [{ slug: 'a--b' }, ['slug']],
    [{ slug: 'soporte-tavrix' }, ['slug']],
  ]
  // Counted before the cases and compared at the end, so it covers the refused forms and the
  // robot's alike.
  const antes = await filas('select from auth.users')
  for (const [datos, fields] of casos) {
    const { status, cuerpo } = await registrar(solicitud(datos))
    expect([status >= 400, cuerpo.fields, cuerpo.error], JSON.stringify(datos)).toEqual([
      true,
      fields,
      expect.any(String),
    ])
  }
  // A robot fills in what people do not see.
  const robot = solicitud({ website: 'https://ganga.test' })
  // The robot gets the answer of a success, with its slug, and learns nothing from it; the count
  // below shows that no account was made.
  expect(await registrar(robot)).toMatchObject({ status: 200, cuerpo: { ok: true, slug: robot.slug } })
  expect(await filas('select from auth.users')).toHaveLength(antes.length)
})

test('whoever finds a restaurant opened with her address orders elsewhere, and gets rid of it', async () => {
  const ajena = solicitud({ restaurant_name: 'De un extraño' })
  await registrar(ajena)
  // She does not know the stranger's password, but the mail reaches her, and its link proves that
  // the address is hers.
  await servidor.cliente().auth.resetPasswordForEmail(ajena.email)
  const suya = await abrirEnlace(ajena.email, 'recovery')
  expect((await suya.rpc('cuenta_probada')).data).toBe('De un extraño')
  // Leaving takes the restaurant with it, as the next check shows, and frees both its name and her
  // address for the form after that.
  expect((await suya.rpc('equipo_salir')).error).toBeNull()
  expect(await filas('select from companies where slug = $1', ajena.slug)).toEqual([])
  expect(await registrar({ ...ajena, restaurant_name: 'La suya', password: 'la mía 88' })).toMatchObject({
    cuerpo: { ok: true },
  })
})

test('an address that nobody has come for in a week is free again', async () => {
  const [olvidada, abierta] = [solicitud(), solicitud()]
  for (const una of [olvidada, abierta]) await registrar(una)
  await abrirEnlace(abierta.email)
  // Runs the periodic tasks first and then tells which of the two restaurants are left.
  const quedan = async () => {
    await filas('select privado.tareas_periodicas()')
    return filas('select slug from companies where slug = any ($1)', [olvidada.slug, abierta.slug])
  }
  expect(await quedan()).toHaveLength(2)
  // Makes both registrations 8 days old, the confirmed one too, so age alone cannot explain what
  // goes later.
  await filas(`update platform_audit set created_at = now() - interval '8 days'`)
  // The link in its mail may still be opened.
  expect(await quedan()).toHaveLength(2)
  await filas(`update auth.one_time_tokens set created_at = now() - interval '2 days'`)
  // It took both: more than a week since the registration and a link that has run out. The
  // confirmed restaurant stays.
  expect(await quedan()).toEqual([{ slug: abierta.slug }])
  expect(await registrar(olvidada)).toMatchObject({ status: 200 })
})

test('one connection opens only so many, also where it has many networks', async () => {
  // The function gives null for a connection that may not open any more, which becomes false here.
  const permitir = (visitante: string) =>
    filas(`select public.alta_permitir('x', null, $1) is not null as permitida`, visitante)
  // Writes the counters directly instead of sending that many forms: 30 for the one connection,
  // 150 for a whole /48 block.
  await filas(`insert into privado.intentos (clave, veces) values ('altas de restaurantes desde 127.0.0.1', 30),
    ('altas de restaurantes desde 2001:db8:7::/48', 150)`)
  expect((await registrar(solicitud())).status).toBe(429)
  // A /48 covers the first three groups of the address. This one shares them with the counter
  // above and is refused; the next differs in the third group and is let through.
  expect(await permitir('2001:db8:7:31::')).toEqual([{ permitida: false }])
  expect(await permitir('2001:db8:8:31::')).toEqual([{ permitida: true }])
})

test('whoever has ordered somewhere opens his restaurant with that account, and an employee with another', async () => {
  const alta = solicitud({ password: 'la de siempre 7' })
  // An ordinary account, as a customer gets it, before there is any restaurant.
  const { data } = await servidor.cliente().auth.signUp({ email: alta.email, password: alta.password })
  expect(await registrar({ ...alta, password: 'otra cosa 88' })).toMatchObject({
    cuerpo: { code: 'email_exists' },
  })
  const abierta = { status: 200, cuerpo: { ok: true, slug: alta.slug, conocida: true } }
  // With the password of the account the restaurant opens at once, and conocida tells that the
  // account was there before.
  expect(await registrar(alta)).toMatchObject(abierta)
  const { data: entro } = await entrar(alta)
  expect((await servidor.cliente(entro.session?.access_token).rpc('onboarding_estado')).data).toMatchObject({
    es_admin: true,
  })
  // The customer club of a new restaurant is switched off to begin with.
  expect(
    await filas(
      'select activo from club_config c join profiles p using (company_id) where p.user_id = $1',
      data.user?.id,
    ),
  ).toEqual([{ activo: false }])
  // One account, one restaurant: the password is right, but the account already runs one, so the
  // answer asks for another mail address.
  expect(await registrar({ ...alta, slug: `${alta.slug}-otro` })).toMatchObject({
    cuerpo: { code: 'email_works', error: expect.stringContaining('otro correo') },
  })
})
