import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

let local: Taqueria
beforeAll(async () => {
  local = await abrirTaqueria()
})
afterAll(() => local.cerrar())

const ticket = { v: 1, anchoPapel: 80, pie: null }
beforeEach(async () => {
  await local.servidor.base.consultar(
    `update companies set name = 'Una', timezone = 'America/Tijuana', tax_rate = 0.08, branding = $2, contact = $3
     where id = $1`,
    [
      casa.empresa,
      { ticket, meta_pixel_id: '77', tagline: 'Desde 1980' },
      { phone: '5550000000', city: 'León' },
    ],
  )
})

const guardar = (argumentos: object, quien: Persona = 'admin') =>
  local.llamar<Record<string, unknown>>(quien, 'update_company_profile', argumentos)

test('what the form names is changed, and the ticket’s design and all else stays', async () => {
  expect(
    await guardar({
      p_name: ' La Fonda ',
      p_branding: { primary_color: '#c2410c', tagline: null, ticket_footer: null },
      p_contact: { city: 'Puebla' },
      p_timezone: null,
      p_currency: 'COP',
      p_tax_rate: null,
    }),
  ).toEqual({
    name: 'La Fonda',
    branding: { ticket, meta_pixel_id: '77', primary_color: '#c2410c' },
    contact: { phone: '5550000000', city: 'Puebla' },
    timezone: 'America/Mexico_City',
    currency: 'COP',
    locale: 'es-MX',
    country: 'MX',
    tax_rate: null,
  })
})

test('a form that names no regional settings keeps them', async () => {
  expect(await guardar({ p_name: 'La Fonda', p_contact: { phone: null } })).toMatchObject({
    timezone: 'America/Tijuana',
    tax_rate: 0.08,
    contact: { city: 'León' },
  })
})

test('a branch that gave the restaurant’s own number gives its new one, and keeps one of its own', async () => {
  const { base } = local.servidor
  await base.consultar(
    `update branches set phone = '+52 1 555 000 0000', whatsapp = '5511111111' where id = $1`,
    [casa.centro],
  )
  await guardar({ p_contact: { phone: '5533333333', whatsapp: '5544444444' } })
  // Emptied, there is nothing to give instead.
  await guardar({ p_contact: { phone: null } })
  expect(await base.consultar('select phone, whatsapp from branches where id = $1', [casa.centro])).toEqual([
    { phone: '5533333333', whatsapp: '5511111111' },
  ])
})

test('the restaurant’s own contact follows the branch that had it, but for what others go on giving', async () => {
  const { base } = local.servidor
  const mudar = async (antes: object, ahora: object) => {
    await guardar({ p_contact: antes })
    const admin = local.servidor.cliente(await local.servidor.token(local.cuentas.admin))
    for (const datos of [antes, ahora])
      await admin.from('branches').update(datos).eq('id', casa.centro).throwOnError()
    return ((await guardar({})) as { contact: object }).contact
  }
  const [uno, otro] = [
    { phone: '5512345678', address: 'Uno 1' },
    { phone: '5577777777', address: 'Dos 2' },
  ]
  expect(await mudar(uno, otro)).toMatchObject(otro)
  expect(await mudar(uno, { phone: '' })).toMatchObject(uno)
  await base.consultar(
    "insert into branches (company_id, name, slug, phone) values ($1, 'Playa', 'playa', '5512345678')",
    [casa.empresa],
  )
  expect(await mudar(uno, otro)).toMatchObject({ ...otro, phone: uno.phone })
})

test.each([
  [{ p_name: ' x ' }, '2 a 120 letras'],
  [{ p_branding: { primary_color: 'red;}' } }, 'hexadecimales'],
  // The ticket belongs to administrators alone, who have a function of their own for it.
  [{ p_branding: { ticket: '{}' } }, 'no se reconocen'],
  [{ p_contact: { phone: { a: 1 } } }, 'no se reconocen'],
  [{ p_contact: [] }, 'no se reconocen'],
  [{ p_timezone: 'America/Tenochtitlan' }, 'zona horaria'],
  [{ p_timezone: '+05:00' }, 'zona horaria'],
  [{ p_currency: 'mx' }, '3 letras'],
  [{ p_locale: 'español' }, 'es-MX'],
  [{ p_country: 'MEX' }, '2 letras'],
  [{ p_tax_rate: 16 }, '0 a 100 %'],
])('%j is refused', async (argumentos, motivo) => {
  await expect(guardar(argumentos)).rejects.toMatchObject({
    code: 'P0001',
    message: expect.stringContaining(motivo),
  })
})

test('nor is a name or a contact written past the form that would fill the screens of others', async () => {
  const { servidor, cuentas } = local
  const admin = servidor.cliente(await servidor.token(cuentas.admin))
  for (const cambio of [{ name: 'x'.repeat(201) }, { contact: { phone: 'x'.repeat(20_001) } }]) {
    const { error } = await admin.from('companies').update(cambio).eq('id', casa.empresa)
    expect(error?.code).toBe('23514')
  }
})
