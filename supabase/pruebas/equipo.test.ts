import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { enlaceRecibido } from '../../server/pruebas/enlaceRecibido.ts'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

const { centro, empresa } = casa
let taqueria: Taqueria
beforeAll(async () => {
  taqueria = await abrirTaqueria()
})
afterAll(() => taqueria.cerrar())

interface Contestada {
  readonly success?: true
  readonly user?: { readonly id: string }
  readonly error?: string
}

const clienteDe = async (cuenta: string) => taqueria.servidor.cliente(await taqueria.servidor.token(cuenta))

const pedir = (quien: Persona, funcion: string, body: object) =>
  pedirComo(taqueria.cuentas[quien], funcion, body)

async function pedirComo(cuenta: string, funcion: string, body: object): Promise<Contestada> {
  const { data, error } = await (await clienteDe(cuenta)).functions.invoke(funcion, { body })
  return error ? error.context.json() : data
}

const nueva = (datos: object = {}) => ({
  email: `${randomUUID()}@prueba.test`,
  password: 'ocho8888',
  full_name: 'Ana Luz',
  phone: null,
  role: 'mesero',
  branch_id: centro,
  ...datos,
})

async function contratar(datos: object = {}): Promise<{ id: string; email: string }> {
  const persona = nueva(datos)
  const { user, error } = await pedir('admin', 'create-user', persona)
  if (!user) throw new Error(error)
  return { id: user.id, email: persona.email }
}

const entrar = async (email: string, password = 'ocho8888') =>
  (await taqueria.servidor.cliente().auth.signInWithPassword({ email, password })).data.session

async function fila(consulta: string, ...valores: string[]): Promise<unknown> {
  return (await taqueria.servidor.base.consultar(consulta, valores))[0]
}

const puestoDe = (id: string) =>
  fila(
    `select full_name, email, phone, role, array(select branch_id from user_branches where user_id = p.user_id) as en
     from profiles p left join user_roles using (user_id) where user_id = $1`,
    id,
  )

describe('somebody new', () => {
  test('has a post, works in the branch and signs in', async () => {
    const { id, email } = await contratar({ role: 'repartidor', phone: '5501338026' })
    expect(await puestoDe(id)).toEqual({
      full_name: 'Ana Luz',
      email,
      phone: '5501338026',
      role: 'repartidor',
      en: [centro],
    })
    expect(await entrar(email)).not.toBeNull()
    expect((await pedir('admin', 'create-user', nueva({ email }))).error).toBe(
      'Ese correo ya tiene una cuenta. Usa otro.',
    )
  })

  test('is refused with a short password, a strange branch or a role that does not exist, and leaves no account', async () => {
    const sucursalAjena = '00000000-0000-4000-8000-000000000012'
    for (const [datos, motivo] of [
      [{ password: 'siete77' }, 'al menos 8 caracteres'],
      [{ branch_id: sucursalAjena }, 'Esa sucursal no existe'],
      [{ email: 'sin arroba' }, 'Revisa el correo'],
      [{ role: 'rey' }, 'Elige un rol'],
    ] as const) {
      const persona = nueva(datos)
      expect((await pedir('admin', 'create-user', persona)).error).toContain(motivo)
      expect(await fila('select from auth.users where email = $1', persona.email)).toBeUndefined()
    }
    // Whoever asks so must not learn which addresses have an account.
    const conocida = nueva({ role: 'rey', email: 'mesero@prueba.test' })
    expect((await pedir('admin', 'create-user', conocida)).error).toBe('Elige un rol')
  })
})

test('an admin finds whom his form has added, though the answer got lost', async () => {
  const { id } = await contratar({ alta: 'inv-1' })
  const buscar = async (quien: Persona) => taqueria.llamar(quien, 'equipo_de_alta', { p_alta: 'inv-1' })
  expect([await buscar('admin'), await buscar('vecino'), await buscar('encargado')]).toEqual([id, null, null])
})

test('nobody but an admin of the restaurant changes its people', async () => {
  const { id } = await contratar()
  const antes = await puestoDe(id)
  const { vecino, encargado, cajero, mesero, cocinero, telefonista } = taqueria.cuentas
  const otros = await Promise.all(
    ['co_admin', 'repartidor', 'inversionista', 'sin_rol'].map(
      async (role) => (await contratar({ role })).id,
    ),
  )
  for (const quien of [vecino, encargado, cajero, mesero, cocinero, telefonista, ...otros]) {
    const respuestas = await Promise.all([
      pedirComo(quien, 'create-user', nueva()),
      pedirComo(quien, 'update-user', { user_id: id, full_name: 'X', email: '', role: 'admin' }),
      pedirComo(quien, 'update-user', { user_id: id, activo: false }),
      pedirComo(quien, 'delete-user', { user_id: id }),
    ])
    const motivo =
      quien === vecino ? /Esa (sucursal no existe|persona no está en tu equipo)/ : /Solo un administrador/
    for (const { error } of respuestas) expect(error).toMatch(motivo)
  }
  expect(await puestoDe(id)).toEqual(antes)
})

test('an edit changes name, address, role and password, and keeps the branches and the own phone', async () => {
  const { id } = await contratar()
  const suPerfil = (await clienteDe(id)).from('profiles').update({ phone: '5587654321' }).eq('user_id', id)
  expect((await suPerfil).error).toBeNull()
  const cambio = {
    user_id: id,
    full_name: 'Ana L.',
    email: 'Ana.Luz@prueba.test',
    phone: null,
    role: 'cajero',
  }
  expect(await pedir('admin', 'update-user', { ...cambio, password: 'nueva' })).toHaveProperty('error')
  expect(await pedir('admin', 'update-user', { ...cambio, password: 'nueva123' })).toEqual({ success: true })
  expect(await puestoDe(id)).toMatchObject({
    email: 'ana.luz@prueba.test',
    phone: '5587654321',
    role: 'cajero',
    en: [centro],
  })
  expect(await entrar('ana.luz@prueba.test', 'nueva123')).not.toBeNull()
  // Each new address tells whether it has an account: nobody asks for more in a day than he could hire people.
  const { base } = taqueria.servidor
  const contadas = [`altas de ${empresa}`]
  await base.consultar('update privado.intentos set veces = 200 where clave = $1', contadas)
  expect((await pedir('admin', 'update-user', { ...cambio, email: 'quien@prueba.test' })).error).toContain(
    'muchos correos',
  )
  expect(await pedir('admin', 'update-user', { ...cambio, antes: cambio })).toEqual({ success: true })
  expect(await fila('select veces from privado.intentos where clave = $1', ...contadas)).toEqual({
    veces: 200,
  })
  await base.consultar('delete from privado.intentos where clave = $1', contadas)
})

test('an account whose person has come in by a mail is his alone, and he leaves a team that he never joined', async () => {
  const { servidor } = taqueria
  const porCorreo = async (email: string) => {
    await servidor.cliente().auth.resetPasswordForEmail(email)
    const token_hash =
      new URL(await enlaceRecibido(servidor.carpetaDatos, email)).searchParams.get('token') ?? ''
    const { data } = await servidor.cliente().auth.verifyOtp({ type: 'recovery', token_hash })
    return servidor.cliente(data.session?.access_token)
  }
  const cambiar = (user_id: string, datos: object) =>
    pedir('admin', 'update-user', { user_id, full_name: 'Ana', phone: null, role: 'mesero', ...datos })

  const empleada = await contratar()
  // A session that was found open proves nothing.
  const ajena = servidor.cliente((await entrar(empleada.email))?.access_token)
  expect((await ajena.rpc('cuenta_probada')).data).toBeNull()
  expect((await ajena.rpc('equipo_salir')).error?.message).toContain('otro enlace')
  expect(await cambiar(empleada.id, { email: empleada.email, password: 'otra8888' })).toEqual({
    success: true,
  })
  const suya = await porCorreo(empleada.email)
  expect((await suya.rpc('cuenta_probada')).data).toBe('Una')
  expect((await suya.rpc('cuenta_probada', { p_trabajo_ahi: true })).data).toBeNull()
  expect((await suya.rpc('cuenta_probada')).data).toBeNull()
  for (const robo of [{ email: empleada.email, password: 'robada88' }, { email: 'robada@prueba.test' }]) {
    expect((await cambiar(empleada.id, robo)).error).toContain('solo los cambia su dueño')
  }
  expect(await cambiar(empleada.id, { email: empleada.email, full_name: 'Ana Luz' })).toEqual({
    success: true,
  })

  const extrana = await contratar()
  // The hosted service keeps addresses here as well.
  await servidor.base.ejecutar(
    `create table auth.identities as select '${extrana.id}'::uuid as user_id, 'email' as provider`,
  )
  expect((await (await porCorreo(extrana.email)).rpc('equipo_salir')).error).toBeNull()
  expect(await servidor.base.consultar('select from auth.identities')).toEqual([])
  await servidor.base.ejecutar('drop table auth.identities')
  expect(await entrar(extrana.email)).toBeNull()
  const { data } = await servidor.cliente().auth.signUp({ email: extrana.email, password: 'la mía 88' })
  expect(data.session?.user.id).not.toBe(extrana.id)
  expect(await puestoDe(extrana.id)).toMatchObject({ email: `${extrana.id}@sin-correo.invalid` })
})

test('an edit changes what it touched, and undoes nothing that another admin did meanwhile', async () => {
  const { id, email } = await contratar({ role: 'cajero' })
  const antes = { full_name: 'Ana Luz', email, phone: null, role: 'cajero' }
  const correo = `${randomUUID()}@prueba.test`
  await pedir('admin', 'update-user', { user_id: id, ...antes, email: correo, role: 'mesero', antes })
  const nombre = { user_id: id, ...antes, full_name: 'Ana Luz P.', antes }
  expect(await pedir('admin', 'update-user', nombre)).toEqual({ success: true })
  expect(await puestoDe(id)).toMatchObject({ full_name: 'Ana Luz P.', email: correo, role: 'mesero' })
})

test('who is shut out is out at once, and comes in again when let', async () => {
  const { id, email } = await contratar()
  const sesion = await entrar(email)
  // An order that is under way must not look as if it had been cancelled.
  await taqueria.llamar('mesero', 'crear_pedido_local', {
    p_clave: randomUUID(),
    p_branch_id: centro,
    p_tipo: 'para_llevar',
    p_items: [{ product_id: casa.taco, quantity: 1 }],
  })
  const pedidos = () => taqueria.servidor.cliente(sesion?.access_token).from('orders').select('id')
  expect((await pedidos()).status).toBe(200)
  await pedir('admin', 'update-user', { user_id: id, activo: false })
  expect((await pedidos()).status).toBe(401)
  expect(await entrar(email)).toBeNull()
  const estado = async () =>
    (await taqueria.llamar<{ user_id: string }[]>('admin', 'usuarios_estado', {})).find(
      (u) => u.user_id === id,
    )
  expect(await taqueria.llamar('cajero', 'personal_de_sucursal', { p_branch: centro })).not.toContain(id)
  expect(
    await taqueria.llamar('admin', 'personal_de_sucursal', { p_branch: centro, p_todos: true }),
  ).toContain(id)
  expect(await estado()).toMatchObject({ desactivado: true, ultimo_acceso: expect.any(String) })
  // His next restaurant hires him with the same address; the first one keeps it on its list, whatever is changed there.
  const otra = await pedir('vecino', 'create-user', nueva({ email, branch_id: null }))
  expect(otra).toMatchObject({ success: true })
  await pedir('admin', 'update-user', {
    user_id: id,
    full_name: 'Ana Luz',
    phone: null,
    role: 'mesero',
    email,
    antes: { email },
  })
  expect(await puestoDe(id)).toMatchObject({ email })
  expect((await pedir('admin', 'update-user', { user_id: id, activo: true })).error).toContain(
    'ya es de otra cuenta',
  )
  await pedir('vecino', 'delete-user', { user_id: otra.user?.id })
  await pedir('admin', 'update-user', { user_id: id, activo: true })
  expect(await entrar(email)).not.toBeNull()
  expect(await taqueria.llamar('mesero', 'usuarios_estado', {})).toEqual([])
  await taqueria.servidor.base.consultar('delete from orders')
})

describe('an admin', () => {
  test('neither shuts out, demotes nor deletes himself', async () => {
    const user_id = taqueria.cuentas.admin
    const yo = { user_id, full_name: 'Yo', email: '', phone: null }
    expect((await pedir('admin', 'update-user', { user_id, activo: false })).error).toContain(
      'tu propia cuenta',
    )
    expect((await pedir('admin', 'delete-user', { user_id })).error).toContain('tu propia cuenta')
    expect((await pedir('admin', 'update-user', { ...yo, role: 'mesero' })).error).toContain('tu propio rol')
    expect(await pedir('admin', 'update-user', { ...yo, role: 'admin' })).toEqual({ success: true })
  })

  test('always stays, also when two dismiss each other at once', async () => {
    const { id } = await contratar({ role: 'admin' })
    const otro = await clienteDe(id)
    const fuera = async (p_user: string) => ({
      p_user,
      p_activo: false,
      ...((await fila('select privado.lo_que_deja($1, null)::text as p_visto', p_user)) as object),
    })
    const [uno, dos] = [await fuera(id), await fuera(taqueria.cuentas.admin)]
    const respuestas = await Promise.all([
      (await clienteDe(taqueria.cuentas.admin)).rpc('equipo_acceso', uno),
      otro.rpc('equipo_acceso', dos),
    ])
    expect(respuestas.filter(({ error }) => error === null)).toHaveLength(1)
    await taqueria.servidor.base.ejecutar('update auth.users set banned_until = null')
  })
})

describe('who leaves', () => {
  test('takes his account along, unless he has history', async () => {
    const { id } = await contratar()
    await taqueria.servidor.base.consultar(
      'insert into time_clock_entries (user_id, branch_id) values ($1, $2)',
      [id, centro],
    )
    expect((await pedir('admin', 'delete-user', { user_id: id })).error).toContain('Tiene historial')
    expect(await puestoDe(id)).toMatchObject({ role: 'mesero', en: [centro] })
    await expect(
      taqueria.servidor.base.consultar('delete from branches where id = $1', [centro]),
    ).rejects.toThrow('time_clock_entries')
    await taqueria.servidor.base.consultar('delete from time_clock_entries where user_id = $1', [id])
    // Nobody would know any more who gave it away.
    await taqueria.servidor.base.consultar(
      `insert into privado.sin_venta (branch_id, dia, clase, monto, quien) values ($1, now(), 'cortesia', 9, $2)`,
      [centro, id],
    )
    expect((await pedir('admin', 'delete-user', { user_id: id })).error).toContain('Tiene historial')
    await taqueria.servidor.base.consultar('delete from privado.sin_venta where quien = $1', [id])
    expect(await pedir('admin', 'delete-user', { user_id: id })).toEqual({ success: true })
    expect(await fila('select from auth.users where id = $1', id)).toBeUndefined()
  })

  test('may go on ordering where he is a customer, and nobody else had the key to that', async () => {
    const { id, email } = await contratar()
    await taqueria.servidor.base.consultar(
      `insert into customers (company_id, user_id, name, phone)
       select id, $1, 'Ana', '5501000000' from companies where slug = 'ajena'`,
      [id],
    )
    const cambio = { user_id: id, full_name: 'Ana', email, phone: null, role: 'cajero' }
    for (const llave of [{ password: 'robada12' }, { email: 'ladron@prueba.test' }]) {
      expect((await pedir('admin', 'update-user', { ...cambio, ...llave })).error).toContain(
        'solo los cambia su dueño',
      )
    }
    expect(await pedir('admin', 'update-user', cambio)).toEqual({ success: true })
    await pedir('admin', 'update-user', { user_id: id, activo: false })
    expect(await pedir('admin', 'delete-user', { user_id: id })).toEqual({ success: true })
    expect(await puestoDe(id)).toBeUndefined()
    expect(await entrar(email)).not.toBeNull()
  })
})

test('whoever ends a post sees first what hangs on it, and what was sold from it still reaches a manager', async () => {
  const { llamar, cuentas, servidor } = taqueria
  const p_user = cuentas.cajero
  await taqueria.abrirCaja('cajero')
  await servidor.base.ejecutar(`
    insert into payroll (branch_id, user_id, salary) values ('${centro}', '${p_user}', 900);
    insert into checklist_areas (id, company_id, name) values ('${centro}', '${empresa}', 'Cocina');
    insert into checklist_templates (id, company_id, area_id, name) values ('${centro}', '${empresa}', '${centro}', 'Cerrar el gas');
    insert into checklist_assignments (branch_id, template_id, assigned_to, due_date, recurring_days)
      values ('${centro}', '${centro}', '${p_user}', current_date, '{monday}');
    insert into time_clock_entries (user_id, branch_id) values ('${p_user}', '${centro}');
    -- Brought yesterday, though nobody said so.
    with o as (insert into orders (branch_id, order_type, total, status, paid_at) values ('${centro}', 'delivery', 1, 'pagado', now())
      returning id, branch_id, company_id)
    insert into delivery_assignments (order_id, branch_id, company_id, driver_id, assigned_at)
    select id, branch_id, company_id, '${p_user}', now() - interval '13 hours' from o`)
  const deja = (funcion: string, argumentos: object) =>
    llamar('admin', funcion, { p_user, ...argumentos }).then(
      () => [],
      ({ hint, details }) =>
        hint === 'deja_cosas' ? JSON.parse(details).map((c: { que: string }) => c.que) : hint,
    )
  const fuera = { p_activo: false }
  expect(await deja('equipo_acceso', fuera)).toEqual(['caja', 'nomina', 'checklist'])
  // Another list than the one that was seen.
  expect(await deja('equipo_acceso', { ...fuera, p_visto: '[]' })).toHaveLength(3)
  const cambio = { user_id: p_user, full_name: 'Caro', email: '', phone: null, role: 'call_center' }
  const rechazo = (await pedir('admin', 'update-user', cambio)) as { detalle?: string }
  expect(rechazo.detalle).toContain('Su caja sigue abierta en Centro')
  expect(rechazo.detalle).toContain('Cerrar el gas')
  expect(await pedir('admin', 'update-user', { ...cambio, visto: rechazo.detalle })).toEqual({
    success: true,
  })
  expect(
    await fila('select from time_clock_entries where user_id = $1 and clock_out is null', p_user),
  ).toBeUndefined()

  const quitar = { p_branches: [centro] }
  expect(await deja('equipo_quitar_sucursales', quitar)).toEqual(['caja', 'nomina', 'checklist'])
  const { p_visto } = (await fila(
    'select privado.lo_que_deja($1, $2, array[$3::uuid])::text as p_visto',
    p_user,
    'call_center',
    centro,
  )) as { p_visto: string }
  expect(await deja('equipo_quitar_sucursales', { ...quitar, p_visto })).toEqual([])
  // The till that she used had no network until now.
  const nota = { p_op_id: randomUUID(), p_tipo: 'cobrar', p_payload: {}, p_error: 'x', p_branch: centro }
  expect(await llamar('cajero', 'registrar_conflicto_sync', nota)).toEqual(expect.any(String))
  await expect(llamar('vecino', 'registrar_conflicto_sync', nota)).rejects.toThrow('No tienes permiso')
})

test('memberships are an admin’s to change; whoever opens a branch belongs to it', async () => {
  const { id } = await contratar({ role: 'co_admin' })
  const coAdmin = await clienteDe(id)
  const { data: abierta, error } = await coAdmin
    .from('branches')
    .insert({ company_id: empresa, name: 'Sur', slug: 'sur' })
    .select('id')
    .single()
  expect(error).toBeNull()
  expect(await puestoDe(id)).toMatchObject({ en: expect.arrayContaining([abierta?.id]) })
  const ligar = { user_id: taqueria.cuentas.mesero, branch_id: abierta?.id }
  expect((await coAdmin.from('user_branches').insert(ligar)).error?.code).toBe('42501')
  expect(
    (await (await clienteDe(taqueria.cuentas.admin)).from('user_branches').insert(ligar)).error,
  ).toBeNull()
})

test('a kitchen’s tablet is nobody of the team, also once it was put away', async () => {
  const { base, cliente, token } = taqueria.servidor
  const conectar = async () => {
    const id = randomUUID()
    await base.consultar('insert into auth.users (id) values ($1)', [id])
    await base.consultar('select cocina_registrar_pantalla($1, $2, null)', [id, centro])
    return id
  }
  const admin = await clienteDe(taqueria.cuentas.admin)
  const pantallas = async () =>
    (await admin.from('profiles').select('user_id').like('full_name', 'Cocina%')).data
  const id = await conectar()
  expect(
    (
      await cliente(await token(id))
        .from('profiles')
        .select('full_name')
    ).data,
  ).toHaveLength(1)
  expect(await pantallas()).toEqual([])
  const deId = expect.objectContaining({ user_id: id })
  expect(await taqueria.llamar('admin', 'usuarios_estado', {})).not.toContainEqual(deId)
  expect((await pedir('admin', 'delete-user', { user_id: id })).error).toBe(
    'Esa persona no está en tu equipo',
  )

  await base.consultar(`update pantallas_cocina set created_at = now() - interval '91 days'`)
  await conectar()
  expect(await pantallas()).toEqual([])
})
