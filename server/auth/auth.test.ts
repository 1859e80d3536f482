import { createClient, type SupabaseClient } from '@supabase/supabase-js'
import { describe, expect, test } from 'vitest'
import { cartaRecibida } from '../pruebas/enlaceRecibido.ts'
import { cambiarCuenta, cuentaPorCorreo } from './cuentas.ts'
import {
  abrir,
  alta,
  aplicacionCon,
  clave,
  clienteCon,
  correoNuevo,
  enlaceDelCorreo,
  entrar,
  servidor,
} from './pruebas/cuentas.ts'

describe('signing up and in', () => {
  test('a new account is usable at once, and its token says whose it is', async () => {
    const cliente = servidor.cliente()
    const email = correoNuevo()
    const { data, error } = await cliente.auth.signUp({
      email: ` ${email.toUpperCase()}`,
      password: clave,
      options: { data: { full_name: 'Ana Ruiz' } },
    })
    expect(error).toBeNull()
    expect(data.session?.user).toMatchObject({ email, user_metadata: { full_name: 'Ana Ruiz' } })
    expect(data.user?.identities).toHaveLength(1)
    const { data: visto } = await cliente.auth.getUser()
    expect(visto.user?.id).toBe(data.user?.id)
    const { data: reclamos } = await cliente.auth.getClaims()
    expect(reclamos?.claims).toMatchObject({
      role: 'authenticated',
      aud: 'authenticated',
      email,
      aal: 'aal1',
    })
    const guardada = await cuentaPorCorreo(servidor.base, email)
    expect(guardada?.encrypted_password).toMatch(/^scrypt\$/)
  })

  test('an address that is taken answers without identities, session or anything of its owner', async () => {
    const { email, id } = await alta()
    const { data, error } = await servidor.cliente().auth.signUp({ email, password: 'otra-clave' })
    expect(error).toBeNull()
    expect(data.session).toBeNull()
    expect(data.user).toMatchObject({ email, identities: [] })
    expect(data.user?.id).not.toBe(id)
  })

  test('refusals carry the codes that callers tell apart', async () => {
    const { email } = await alta()
    const { auth } = servidor.cliente()
    const casos = [
      [await auth.signInWithPassword({ email, password: 'equivocada' }), 400, 'invalid_credentials'],
      [
        await auth.signInWithPassword({ email: 'nadie@prueba.test', password: clave }),
        400,
        'invalid_credentials',
      ],
      [await auth.signUp({ email: correoNuevo(), password: 'corta' }), 422, 'weak_password'],
      [await auth.signInWithPassword({ email: 'a\0@b.test', password: clave }), 400, 'validation_failed'],
      [await auth.signUp({ email: 'a@b.test\r\nBcc: c@d.test', password: clave }), 400, 'validation_failed'],
    ] as const
    for (const [{ error }, status, code] of casos) expect(error).toMatchObject({ status, code })
    const hondo = `{"email":"a@b.test","password":"${clave}","data":{"a":${'['.repeat(9_000)}${']'.repeat(9_000)}}}`
    for (const body of ['{', hondo]) {
      const rota = await fetch(`${servidor.url}/auth/v1/signup`, { method: 'POST', body })
      expect([rota.status, await rota.json()]).toEqual([
        400,
        expect.objectContaining({ error_code: 'bad_json' }),
      ])
    }
  })
})

describe('sessions', () => {
  test('two tabs that refresh at once both go on', async () => {
    const { email } = await alta()
    const inicial = (await (await entrar(email)).auth.getSession()).data.session
    const refresh_token = inicial?.refresh_token ?? ''
    const pestanas = [servidor.cliente(), servidor.cliente()]
    const renovadas = await Promise.all(pestanas.map(({ auth }) => auth.refreshSession({ refresh_token })))
    for (const { error } of renovadas) expect(error).toBeNull()
    for (const { auth } of pestanas) {
      expect((await auth.refreshSession()).error).toBeNull()
      expect((await auth.getUser()).data.user?.email).toBe(email)
    }
  })

  test('many tabs that refresh with one token at once share the next one', async () => {
    const { email } = await alta()
    const refresh_token = (await (await entrar(email)).auth.getSession()).data.session?.refresh_token ?? ''
    const pestanas = Array.from({ length: 6 }, () => servidor.cliente().auth)
    const renovadas = await Promise.all(pestanas.map((auth) => auth.refreshSession({ refresh_token })))
    expect(new Set(renovadas.map(({ data }) => data.session?.refresh_token)).size).toBe(1)
  })

  test('an old refresh token that turns up again ends the session', async () => {
    const { email } = await alta()
    const { auth } = await entrar(email)
    const robado = (await auth.getSession()).data.session?.refresh_token ?? ''
    await auth.refreshSession()
    await auth.refreshSession()
    const ladron = await servidor.cliente().auth.refreshSession({ refresh_token: robado })
    expect(ladron.error).toMatchObject({ status: 400, code: 'refresh_token_already_used' })
    expect((await auth.refreshSession()).error?.code).toBe('refresh_token_not_found')
  })

  test('a forged refresh token is unknown', async () => {
    const { email } = await alta()
    const { auth } = await entrar(email)
    const [id, , sello] = ((await auth.getSession()).data.session?.refresh_token ?? '').split('.')
    for (const refresh_token of [`${id}.1.${sello}`, `${id}.0.`, 'x', `${id}'--.0.${sello}`]) {
      const { error } = await servidor.cliente().auth.refreshSession({ refresh_token })
      expect(error?.code).toBe('refresh_token_not_found')
    }
  })

  test('signing out reaches as far as its scope', async () => {
    const { email } = await alta()
    const [aqui, alla, lejos] = [await entrar(email), await entrar(email), await entrar(email)]
    const vive = async ({ auth }: SupabaseClient) => (await auth.refreshSession()).error === null
    await aqui.auth.signOut({ scope: 'local' })
    expect(await vive(alla)).toBe(true)
    await alla.auth.signOut({ scope: 'others' })
    expect([await vive(alla), await vive(lejos)]).toEqual([true, false])
    const otra = await entrar(email)
    await alla.auth.signOut()
    expect(await vive(otra)).toBe(false)
  })
})

describe('the own account', () => {
  test('changes data and password; other devices are signed out', async () => {
    const { email } = await alta()
    const [aqui, alla] = [await entrar(email), await entrar(email)]
    await aqui.auth.updateUser({ data: { full_name: 'Ana', apodo: 'A' } })
    const { data } = await aqui.auth.updateUser({ data: { apodo: null } })
    expect(data.user?.user_metadata).toEqual({ full_name: 'Ana' })
    const larga = { nota: 'x'.repeat(6_000) }
    expect((await aqui.auth.updateUser({ data: larga })).error).toBeNull()
    expect((await aqui.auth.updateUser({ data: { otra: larga.nota } })).error?.status).toBe(422)

    expect((await aqui.auth.updateUser({ password: clave })).error?.message).toContain(
      'different from the old',
    )
    // Twice: the browser sends it again by itself when the answer gets lost.
    for (const _ of ['sent', 'repeated']) {
      expect((await aqui.auth.updateUser({ password: 'clave-nueva' })).error).toBeNull()
    }
    expect((await aqui.auth.refreshSession()).error).toBeNull()
    expect((await alla.auth.updateUser({ password: 'clave-ajena' })).error?.message).toContain('session')
    const { error } = await servidor.cliente().auth.signInWithPassword({ email, password: 'clave-nueva' })
    expect(error).toBeNull()
  })

  test('another address needs the password, and its owner hears of it at the old one', async () => {
    const [{ email }, nuevo] = [await alta(), correoNuevo()]
    const { auth } = await entrar(email)
    expect((await auth.updateUser({ email: nuevo })).error?.code).toBe('invalid_credentials')
    const { data } = await auth.updateUser({ email: nuevo, current_password: clave })
    expect(data.user?.email).toBe(nuevo)
    expect(await cartaRecibida(servidor.carpetaDatos, email)).toContain(nuevo)
  })

  test('a person cannot give themselves rights', async () => {
    const { email, id } = await alta()
    const { auth } = await entrar(email)
    const intento = { app_metadata: { rol: 'admin' }, role: 'service_role', email_confirm: true }
    await auth.updateUser(intento as object)
    expect((await auth.getUser()).data.user).toMatchObject({
      role: 'authenticated',
      app_metadata: { provider: 'email', providers: ['email'] },
    })
    expect((await auth.admin.listUsers()).error).toMatchObject({ status: 403, code: 'not_admin' })
    expect((await auth.admin.deleteUser(id)).error?.code).toBe('not_admin')
  })
})

describe('links', () => {
  test('two callers with one link: it opens for one of them', async () => {
    const { email } = await alta()
    await servidor.cliente().auth.resetPasswordForEmail(email)
    const token_hash = (await enlaceDelCorreo(email)).searchParams.get('token') ?? ''
    const intentos = await Promise.all(
      Array.from({ length: 6 }, () => servidor.cliente().auth.verifyOtp({ type: 'recovery', token_hash })),
    )
    expect(intentos.filter(({ data }) => data.session)).toHaveLength(1)
  })

  test('what a stranger set for an address before its owner proved it opens nothing', async () => {
    const { auth } = clienteCon({ CORREO_CONFIRMAR: 'si' })
    const intruso = { password: 'del-intruso', options: { data: { full_name: 'Intruso' } } }
    const entra = async (email: string, password: string) =>
      (await servidor.cliente().auth.signInWithPassword({ email, password })).error?.code ?? 'sí'

    // The owner signs up too. His mail has to wait for the pause that the stranger caused, so he opens the first one.
    const ambos = correoNuevo()
    await auth.signUp({ email: ambos, ...intruso })
    expect((await auth.signUp({ email: ambos, password: clave })).error?.status).toBe(429)
    expect((await abrir(await enlaceDelCorreo(ambos))).marcas.type).toBe('signup')
    expect(await entra(ambos, intruso.password)).toBe('invalid_credentials')

    // The owner asks for a new password and never sets one.
    const olvido = correoNuevo()
    await auth.signUp({ email: olvido, ...intruso })
    const delIntruso = await enlaceDelCorreo(olvido)
    await auth.resetPasswordForEmail(olvido)
    expect((await abrir(await enlaceDelCorreo(olvido))).marcas.type).toBe('recovery')
    expect(await entra(olvido, intruso.password)).toBe('invalid_credentials')
    expect((await abrir(delIntruso)).marcas.error_code).toBe('otp_expired')
    expect((await cuentaPorCorreo(servidor.base, olvido))?.raw_user_meta_data).toEqual({})

    // Signing up twice with the same password is no quarrel.
    const repetido = correoNuevo()
    const sitio = async () => (await cuentaPorCorreo(servidor.base, repetido))?.raw_app_meta_data.sitio
    const options = { emailRedirectTo: 'https://www.fonda.test/mi-cuenta' }
    await auth.signUp({ email: repetido, password: clave, options })
    await auth.signUp({ email: repetido, password: clave })
    expect(await sitio()).toBe('www.fonda.test')
    await abrir(await enlaceDelCorreo(repetido))
    expect(await entra(repetido, clave)).toBe('sí')
  })

  test('a recovery link opens a session once, and only within the hour', async () => {
    const { email } = await alta()
    const redirectTo = 'http://localhost:4000/restablecer?de=pos'
    expect((await servidor.cliente().auth.resetPasswordForEmail(email, { redirectTo })).error).toBeNull()
    const enlace = await enlaceDelCorreo(email)
    // A mail scanner looks first.
    await fetch(`${servidor.url}${enlace.pathname}${enlace.search}`, { redirect: 'manual' })

    const { destino, marcas } = await abrir(enlace)
    expect(destino.href.split('#')[0]).toBe(redirectTo)
    expect(marcas.type).toBe('recovery')
    const cliente = servidor.cliente()
    await cliente.auth.setSession({
      access_token: marcas.access_token ?? '',
      refresh_token: marcas.refresh_token ?? '',
    })
    expect((await cliente.auth.updateUser({ password: 'clave-nueva' })).error).toBeNull()
    expect((await abrir(enlace)).marcas).toMatchObject({ error: 'access_denied', error_code: 'otp_expired' })
  })

  test('another address is taken once the old one has agreed too, in either order and at once', async () => {
    const pedirCambio = async () => {
      const [{ email }, nuevo] = [await alta(), correoNuevo()]
      const { data } = await (await entrar(email)).auth.getSession()
      const hallada = await aplicacionCon({ CORREO_CONFIRMAR: 'si' }).request(
        'http://localhost/auth/v1/user',
        {
          method: 'PUT',
          headers: { authorization: `Bearer ${data.session?.access_token}` },
          body: JSON.stringify({ email: nuevo, current_password: clave }),
        },
      )
      expect(await hallada.json()).toMatchObject({ email, new_email: nuevo })
      return { email, nuevo, delNuevo: await enlaceDelCorreo(nuevo), delViejo: await enlaceDelCorreo(email) }
    }
    const deNadie = async (correo: string) => (await cuentaPorCorreo(servidor.base, correo)) === undefined

    // Whoever found the session open reads the new mail alone.
    const robo = await pedirCambio()
    const { marcas } = await abrir(robo.delNuevo)
    expect([Object.keys(marcas), await deNadie(robo.nuevo)]).toEqual([['type', 'msg'], true])
    expect((await abrir(robo.delNuevo)).marcas.error_code).toBe('otp_expired')
    await abrir(robo.delViejo)
    expect([await deNadie(robo.email), await deNadie(robo.nuevo)]).toEqual([true, false])

    const { nuevo, ...enlaces } = await pedirCambio()
    const ambas = await Promise.all([abrir(enlaces.delNuevo), abrir(enlaces.delViejo)])
    expect(ambas.filter((una) => una.marcas.access_token)).toHaveLength(1)
    expect(await deNadie(nuevo)).toBe(false)
  })

  test('asking again too soon is refused alike for known and unknown addresses', async () => {
    const { email } = await alta()
    const { auth } = servidor.cliente()
    for (const direccion of [email, 'nadie2@prueba.test']) {
      expect((await auth.resetPasswordForEmail(direccion)).error).toBeNull()
      const { error } = await auth.resetPasswordForEmail(direccion)
      expect(error).toMatchObject({ status: 429, code: 'over_email_send_rate_limit' })
      expect(error?.message).toContain('security purposes')
    }
  })

  test('nobody fills another one’s mailbox, nor keeps him from asking for a link himself', async () => {
    const { email } = await alta()
    const pedir = async (direccion: string) => {
      // The minute's pause is over.
      await servidor.base.ejecutar(
        `update auth.limites set hasta = now() where hasta < now() + interval '2 minutes'`,
      )
      const { auth } = clienteCon({}, { 'x-forwarded-for': direccion })
      return (await auth.resetPasswordForEmail(email)).error?.status
    }
    for (let vez = 0; vez < 10; vez++) expect(await pedir('203.0.113.40')).toBeUndefined()
    expect(await pedir('203.0.113.40')).toBe(429)
    for (let red = 41; red < 50; red++) expect(await pedir(`203.0.113.${red}`)).toBeUndefined()
    // Those that he has still open his account.
    const cartas = await servidor.base.consultar(
      'select from auth.one_time_tokens t join auth.users u on u.id = t.user_id where u.email = $1',
      [email],
    )
    expect(cartas).toHaveLength(12)
  })

  test('with confirmation, an account opens only by the link in its mail', async () => {
    const { auth } = clienteCon({ CORREO_CONFIRMAR: 'si' })
    const email = correoNuevo()
    const nueva = await auth.signUp({
      email,
      password: clave,
      options: { emailRedirectTo: 'http://localhost/' },
    })
    expect(nueva.data).toMatchObject({ session: null, user: { identities: [{ provider: 'email' }] } })
    expect((await auth.signInWithPassword({ email, password: clave })).error?.code).toBe(
      'email_not_confirmed',
    )
    expect((await auth.resend({ type: 'signup', email })).error?.status).toBe(429)
    expect((await abrir(await enlaceDelCorreo(email))).marcas).toMatchObject({
      type: 'signup',
      expires_in: 3600,
    })
    await entrar(email)
  })

  test('with confirmation, a sign-up does not tell whether the address has an account', async () => {
    const { email } = await alta()
    const { auth } = clienteCon({ CORREO_CONFIRMAR: 'si' })
    // Nor does one that cannot be stored, and leaves no trace.
    for (const correo of [email, correoNuevo()]) {
      const { error } = await auth.signUp({ email: correo, password: clave, options: { data: { a: '\0' } } })
      expect(error?.code).toBe('validation_failed')
    }
    const options = { data: { zeta: 1, a: { b: 2 } } }
    const forma = async (correo: string) => {
      const pedir = () => auth.signUp({ email: correo, password: 'otra-clave', options })
      return JSON.stringify([await pedir(), await pedir()])
        .replaceAll(correo, 'correo')
        .replace(/[\da-f]{8}-[\da-f-]{27}/g, 'id')
        .replace(/\d{4}-\d\d-\d\dT[\d:.]+Z/g, 'hora')
        .replace(/after \d+ seconds/g, 'after some seconds')
    }
    const libre = await forma(correoNuevo())
    expect(libre).toContain('"zeta":1,"a"')
    expect(await forma(email)).toBe(libre)
    // Only his mail tells him that he has one, and with nothing that opens it.
    expect(await cartaRecibida(servidor.carpetaDatos, email)).toMatch(/ya tienes una.+\/restablecer\r\n/s)
  })

  test('lead to the platform’s own host, or to where the account has been in use', async () => {
    const [fonda, ajena] = [await alta(), await alta()]
    await servidor.base.ejecutar(`
      create schema auth_hooks;
      create function auth_hooks.redireccion_permitida(host text, cuenta uuid) returns boolean language sql
        as $$ select host like '%.sitio.test' or host = 'www.fonda.test' and cuenta = '${fonda.id}' $$`)
    const entorno = { SITIO: 'https://sitio.test' }
    const { auth } = clienteCon(entorno)
    const entrarEn = (origin: string, { email }: { email: string }) =>
      clienteCon(entorno, { origin }).auth.signInWithPassword({ email, password: clave })
    const pedir = async (redirectTo: string, { email } = { email: '' }) => {
      const para = email || (await alta()).email
      await servidor.base.ejecutar('truncate auth.limites')
      const { error } = await auth.resetPasswordForEmail(para, { redirectTo })
      // No mail server is set there: the letter lies here, and whoever waits for it hears so.
      expect(error?.status).toBe(500)
      return enlaceDelCorreo(para)
    }
    const enFonda = 'https://www.fonda.test/restablecer?de=pos'
    const casos: [pedido: string, llega: string][] = [
      ['https://www.sitio.test/restablecer', 'https://www.sitio.test/restablecer'],
      // Anybody opens a restaurant, and gets a sub-domain.
      ['https://ladron.sitio.test/?error=x', 'https://sitio.test/?error=x'],
      [enFonda, 'https://sitio.test/restablecer?de=pos'],
      ['https://ladron.test/', 'https://sitio.test/'],
      ['https://ladron.test//ladron.test/', 'https://sitio.test//ladron.test/'],
      ['https://sitio.test.ladron.test/', 'https://sitio.test/'],
      ['https://sitio.test@ladron.test/', 'https://sitio.test/'],
      ['javascript:alert(1)//sitio.test', 'https://sitio.test/'],
    ]
    for (const [redirectTo, llega] of casos) {
      const enlace = await pedir(redirectTo)
      expect([enlace.host, enlace.searchParams.get('redirect_to')]).toEqual(['sitio.test', llega])
      enlace.searchParams.set('redirect_to', enFonda)
      expect((await abrir(enlace)).destino.href.split('#')[0]).toBe(llega)
    }

    // Its staff never signed in at the domain that a colleague has connected.
    const llega = async (pedido: string, cuenta: { email: string }) =>
      (await pedir(pedido, cuenta)).searchParams.get('redirect_to')
    expect(await llega(enFonda, fonda)).toBe('https://sitio.test/restablecer?de=pos')
    for (const cuenta of [fonda, ajena]) {
      await entrarEn('https://www.fonda.test', cuenta)
      await entrarEn('https://fonda.sitio.test', cuenta)
      expect(await llega('https://fonda.sitio.test/pos', cuenta)).toBe('https://fonda.sitio.test/pos')
    }
    expect(await llega(enFonda, fonda)).toBe(enFonda)
    // In the clear, whoever runs the Wi-Fi would read the keys; and this machine is the reader's own.
    expect(await llega(enFonda.replace('https', 'http'), fonda)).toBe(enFonda)
    expect(await llega('http://localhost:8000/restablecer', fonda)).toBe('https://sitio.test/restablecer')
    // So that its sessions end with the domain.
    const deFonda = `select from auth.sessions where tag = 'www.fonda.test' and user_id = $1`
    expect(await servidor.base.consultar(deFonda, [fonda.id])).toHaveLength(1)
    // The domain has changed hands since.
    expect(await llega(enFonda, ajena)).toBe('https://sitio.test/restablecer?de=pos')

    // One that opens nothing can be written by anybody.
    const usado = await pedir(enFonda, fonda)
    expect((await abrir(usado)).destino.href).toContain(enFonda)
    const { destino, marcas } = await abrir(usado)
    expect([destino.hostname, destino.pathname, marcas.error_code]).toEqual([
      '127.0.0.1',
      '/restablecer',
      'otp_expired',
    ])

    // A new password forgets the sites of whoever may be the reason for it.
    await servidor.base.transaccion((tx) => cambiarCuenta(tx, ajena.id, { cifrada: 'otra' }))
    expect(await llega('https://fonda.sitio.test/pos', ajena)).toBe('https://sitio.test/pos')

    // Whoever asks for a mail to somebody else also chooses the request's host.
    const { email } = await alta()
    await clienteCon({}, {}, 'http://ladron.test').auth.resetPasswordForEmail(email)
    expect((await enlaceDelCorreo(email)).hostname).toBe('localhost')
  })
})

describe('administration', () => {
  const administrador = () =>
    createClient(servidor.url, servidor.claves.servicio, { auth: { persistSession: false } }).auth.admin

  test('creates, finds, lists, changes and deletes accounts', async () => {
    const admin = administrador()
    const email = correoNuevo()
    const { data, error } = await admin.createUser({
      email,
      password: clave,
      user_metadata: { full_name: 'Beto' },
      app_metadata: { empresa: 'demo' },
    })
    expect(error).toBeNull()
    const id = data.user?.id ?? ''
    expect((await admin.createUser({ email, password: clave })).error).toMatchObject({
      status: 422,
      code: 'email_exists',
    })
    const { auth } = servidor.cliente()
    expect((await auth.signInWithPassword({ email, password: clave })).error?.code).toBe(
      'email_not_confirmed',
    )
    await admin.updateUserById(id, { email_confirm: true, user_metadata: { puesto: 'mesero' } })
    expect((await admin.getUserById(id)).data.user).toMatchObject({
      user_metadata: { full_name: 'Beto', puesto: 'mesero' },
      app_metadata: { empresa: 'demo', provider: 'email' },
    })
    const lista = await admin.listUsers({ page: 1, perPage: 1 })
    expect(lista.data).toMatchObject({ users: [{ id }], nextPage: 2 })

    const abierta = await entrar(email)
    expect((await admin.deleteUser(id)).error).toBeNull()
    expect((await abierta.auth.refreshSession()).error?.code).toBe('refresh_token_not_found')
    expect((await admin.getUserById(id)).error).toMatchObject({ status: 404, code: 'user_not_found' })
  })

  test('a ban ends running sessions at once and lasts until it is lifted', async () => {
    const { email, id } = await alta()
    const [una, otra] = [await entrar(email), await entrar(email)]
    await administrador().updateUserById(id, { ban_duration: '876600h' })
    expect((await una.auth.getUser()).error?.name).toBe('AuthSessionMissingError')
    expect((await otra.auth.refreshSession()).error).not.toBeNull()
    // Also for SQL, which knows a token by its session alone.
    expect(await servidor.base.consultar('select from auth.sessions where user_id = $1', [id])).toEqual([])
    const { auth } = servidor.cliente()
    expect((await auth.signInWithPassword({ email, password: clave })).error?.code).toBe('user_banned')
    await administrador().updateUserById(id, { ban_duration: 'none' })
    await entrar(email)
  })

  test('a device signs in with a link that was made for it', async () => {
    const email = correoNuevo()
    const { data } = await administrador().generateLink({ type: 'magiclink', email })
    const token_hash = data.properties?.hashed_token ?? ''
    const { auth } = servidor.cliente()
    const { data: abierta } = await auth.verifyOtp({ type: 'email', token_hash })
    expect(abierta.session?.user.email).toBe(email)
    expect((await auth.verifyOtp({ type: 'email', token_hash })).error?.code).toBe('otp_expired')

    const vieja = await administrador().generateLink({ type: 'recovery', email })
    await servidor.base.ejecutar(`update auth.one_time_tokens set created_at = now() - interval '61 minutes'`)
    const tarde = await auth.verifyOtp({
      type: 'recovery',
      token_hash: vieja.data.properties?.hashed_token ?? '',
    })
    expect(tarde.error?.code).toBe('otp_expired')
  })
})
