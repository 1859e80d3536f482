/*
 * Compares what the terminals and the card of a company charged with what its branches wrote down.
 * The seed holds orders and charges around 10 February, which conciliacion_terminal has to pair;
 * later tests pair card charges with expenses in March, and the last ones write one record several
 * times at once and expect it to be kept once. All share one database and run in order: the first
 * test counts on the seed as it stands, and the balances of the second add up the same orders.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

const { centro, empresa } = casa
const id = (n: number) => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`

let local: Taqueria
beforeAll(async () => {
  local = await abrirTaqueria()
  // A1 and A2 tell a tip from an exact match: both have a charge of 230 nearby, but A1 is for 200,
  // which leaves 30 as tip. A9 lies close to 'perdido': 42 at 18:00 could pass for 40 with a tip
  // of 2, were it not paid by cash and transfer. A8 and the 90 of A5 have no charge. 'ajeno'
  // belongs to another company, and only 'mesa' gets a terminal here.
  await local.servidor.base.ejecutar(`
    update branches set timezone = 'America/Mexico_City', mp_terminales = '{T1}' where id = '${centro}';
    insert into branches (id, company_id, name, slug, mp_terminales) values ('${id(13)}', '${empresa}', 'Sur', 'sur', '{T2}');
    insert into orders (id, branch_id, order_number, order_type, is_takeaway, table_id, status, total, tips, payment_method, paid_online, created_at, paid_at)
    select id::uuid, '${centro}', numero, 'dine_in', mesa is null, mesa::uuid, 'pagado', total, 0, metodo, metodo = 'tarjeta_web', pagado::timestamptz, pagado::timestamptz
    from (values
      ('${id(901)}', 'A1', null, 200, 'tarjeta', '2026-02-10 13:00-06'),
      ('${id(902)}', 'A2', null, 230, 'tarjeta', '2026-02-10 15:30-06'),
      -- Two orders of one table, paid at once.
      ('${id(903)}', 'A3', '${casa.mesa}', 60, 'tarjeta', '2026-02-10 16:00-06'),
      ('${id(904)}', 'A4', '${casa.mesa}', 40, 'tarjeta', '2026-02-10 16:00-06'),
      -- Three guests: two cards, and cash.
      ('${id(905)}', 'A5', null, 600, 'mixto', '2026-02-10 20:00-06'),
      -- Charged before midnight, recorded after it.
      ('${id(906)}', 'A6', null, 77, 'tarjeta', '2026-02-11 00:05-06'),
      ('${id(907)}', 'A7', null, 999, 'tarjeta_web', '2026-02-10 20:00-06'),
      ('${id(908)}', 'A8', null, 55, 'tarjeta', '2026-02-10 21:00-06'),
      -- Cash and a transfer: no terminal has charged it.
      ('${id(909)}', 'A9', null, 40, 'mixto', '2026-02-10 18:01-06')
    ) v (id, numero, mesa, total, metodo, pagado);
    insert into order_payments (order_id, company_id, metodo, monto) values
      ('${id(909)}', '${empresa}', 'efectivo', 25), ('${id(909)}', '${empresa}', 'transferencia', 15),
      ('${id(905)}', '${empresa}', 'tarjeta', 310), ('${id(905)}', '${empresa}', 'tarjeta', 90), ('${id(905)}', '${empresa}', 'efectivo', 200);
    insert into mp_cobros (company_id, id, fecha, estado, tipo, marca, monto, comision) values
      ('${empresa}', 'propina', '2026-02-10 12:58-06', 'approved', 'credit_card', 'visa', 230, 9),
      ('${empresa}', 'exacto', '2026-02-10 15:31-06', 'approved', 'credit_card', 'visa', 230, 9),
      ('${empresa}', 'mesa', '2026-02-10 16:01-06', 'approved', 'debit_card', null, 100, 4),
      ('${empresa}', 'uno', '2026-02-10 20:01-06', 'approved', 'debit_card', null, 310, 12),
      ('${empresa}', 'noche', '2026-02-10 23:58-06', 'approved', 'debit_card', null, 77, 3),
      ('${empresa}', 'perdido', '2026-02-10 18:00-06', 'approved', 'debit_card', null, 42, 2),
      ('${empresa}', 'rechazado', '2026-02-10 18:00-06', 'rejected', 'debit_card', null, 42, 0),
      ('${id(2)}', 'ajeno', '2026-02-10 18:00-06', 'approved', 'debit_card', null, 42, 2);
    update mp_cobros set terminal = 'T1' where id = 'mesa';`)
})
afterAll(() => local.cerrar())

interface Terminal {
  readonly dias: readonly object[]
  readonly sin_pedido: readonly { readonly id: string; readonly nota: string | null }[]
  readonly sin_cobro: readonly object[]
  readonly propinas: readonly object[]
}
const terminal = (desde = '2026-02-10', hasta = desde) =>
  local.llamar<Terminal>('admin', 'conciliacion_terminal', { p_desde: desde, p_hasta: hasta })

test('each charge of a terminal finds the payment that it was made for', async () => {
  const { dias, sin_pedido, sin_cobro, propinas } = await terminal()
  // terminal adds 230 + 230 + 100 + 310 + 77 + 42. pos adds 200 + 230 + 100 + 400 + 55: A3 and A4
  // count as one payment, A5 brings in its cards but not its cash, and the order paid on the web
  // is left out. The commission is that of the same six charges, 9 + 9 + 4 + 12 + 3 + 2.
  expect(dias).toEqual([
    {
      dia: '2026-02-10',
      ...{ terminal: 989, terminal_n: 6, pos: 985, pos_n: 5, propinas: 30, comision: 39 },
      ...{ sin_pedido: 1, sin_cobro: 2 },
    },
  ])
  expect(sin_pedido).toMatchObject([{ id: 'perdido', monto: 42, revisado: false }])
  expect(propinas).toMatchObject([{ id: 'propina', cuenta: 200, propina: 30 }])
  expect(sin_cobro).toMatchObject([
    { pedidos: '#A8', monto: 55 },
    { pedidos: '#A5', monto: 90 },
  ])
  // The 77 charged at 23:58 counts for the terminal on the 10th and for the till on the 11th. The
  // two are still paired across midnight, so the order is not listed as lacking a charge.
  expect(await terminal('2026-02-11')).toMatchObject({
    dias: [{ dia: '2026-02-11', terminal: 0, pos: 77, sin_cobro: 0 }],
    sin_cobro: [],
  })
  expect(await terminal('2025-01-01')).toEqual({
    ...{ ultima_sync: null, conectada: false, sin_sucursal: [] },
    ...{ dias: [], sin_pedido: [], sin_cobro: [], propinas: [] },
  })
})

test('a tip that only the terminal knows of is in the bank, and owed to the staff', async () => {
  const leido = { id: 'propina', fecha: '2026-02-10 12:58-06', estado: 'approved', terminal: 'T1' }
  // Saving 'propina' again gives it the terminal T1 and does not count its tip twice. 1,062 is the
  // 985 of the 10th plus the 77 of the 11th; 13 is the commission of 'propina' (9) and 'mesa' (4),
  // the two charges that carry T1. The role is put back at the end, or the session would go on as
  // service_role.
  await local.servidor.base.ejecutar(`
    insert into saldos_movimientos (branch_id, cuenta, tipo, fecha, monto, created_at)
      values ('${centro}', 'banco', 'conteo', '2026-02-09', 1000, '2026-02-10');
    set role service_role;
    select mp_guardar_cobros('${empresa}', '${JSON.stringify([{ ...leido, monto: 230, comision: 9 }])}');
    reset role`)
  // The tills recorded 1,062 by card; 13 were kept of the branch's terminal.
  expect(await local.llamar('admin', 'saldos_cuentas', { p_branch: centro })).toMatchObject({
    banco: { entradas: { terminal: 1062 + 30 - 13 } },
    propinas: { cobradas: 30, pagadas: 0 },
  })
})

test('an explanation stays when its charge is opened again', async () => {
  const marcar = (quien: Persona, p_id: string, p_nota: string, p_revisado: boolean) =>
    local.llamar(quien, 'mp_marcar_revisado', { p_id, p_nota, p_revisado })
  await marcar('admin', 'perdido', ' Se capturó en efectivo ', true)
  expect((await terminal()).dias).toMatchObject([{ sin_pedido: 0 }])
  // An empty note does not wipe out the stored one; with p_revisado false the charge only goes
  // back into the list.
  await marcar('admin', 'perdido', '', false)
  expect((await terminal()).sin_pedido).toMatchObject([{ nota: 'Se capturó en efectivo', revisado: false }])
  // The charge exists, but under another company, so even an admin is told that there is none.
  await expect(marcar('admin', 'ajeno', '', true)).rejects.toThrow('Ese cobro ya no existe')
  await expect(marcar('encargado', 'perdido', '', true)).rejects.toThrow('No tienes permiso')
})

/**
 * gasto_por_crear is the id that an expense made from this charge takes. Inserting an expense with
 * that id is what links the two, without a further call, and as the id is the same for everybody
 * who reads the charge, presses at the same moment end in one expense.
 */
interface Cargo {
  readonly id: string
  readonly gasto_por_crear: string
  readonly expense_id: string | null
  readonly sugerido_id: string | null
}
interface Tarjeta {
  readonly cargos: readonly Cargo[]
  readonly gastos_sin_cargo: readonly { readonly nombre: string }[]
}
const tarjeta = () =>
  local.llamar<Tarjeta>('admin', 'conciliacion_tarjeta', { p_desde: '2026-03-01', p_hasta: '2026-03-31' })
const cargo = async (cual: string) => {
  const encontrado = (await tarjeta()).cargos.find((uno) => uno.id === cual)
  if (!encontrado) throw new Error(`There is no charge ${cual}`)
  return encontrado
}
/**
 * With p_expense null and p_ignorado false it takes an existing link away again.
 */
const marcar = (p_id: string, p_expense: string | null, p_ignorado = false) =>
  local.llamar('admin', 'mp_marcar_cargo', { p_id, p_expense, p_ignorado, p_nota: null })

test('a charge becomes one expense at most, whoever presses and repeats', async () => {
  expect(await tarjeta()).toEqual({ ultima_sync: null, cargos: [], gastos_sin_cargo: [] })
  await local.servidor.base.ejecutar(`
    insert into mp_cargos (company_id, id, fecha, estado, comercio, monto) values
      ('${empresa}', 'gas', '2026-03-05 22:00-06', 'approved', 'Gas', 500), ('${empresa}', 'otro gas', '2026-03-06 10:00-06', 'approved', 'Gas', 500),
      ('${empresa}', 'hielo', '2026-03-07 10:00-06', 'approved', null, 80), ('${empresa}', 'devuelto', '2026-03-07', 'refunded', null, 80);
    insert into expenses (id, branch_id, name, amount, expense_date, payment_method) values
      ('${id(801)}', '${centro}', 'Gas', 500, '2026-03-05', null), ('${id(802)}', '${centro}', 'Gas otra vez', 495, '2026-03-06', 'tarjeta'),
      ('${id(803)}', '${centro}', 'Sillas', 3000, '2026-03-06', 'tarjeta'), ('${id(804)}', '${centro}', 'En efectivo', 80, '2026-03-07', 'efectivo');`)
  const { cargos, gastos_sin_cargo } = await tarjeta()
  // The latest comes first. 'otro gas' of 500 gets the 495 of its own day, and 'gas', charged at
  // 22:00 on the 5th, which is the 6th in UTC, still gets the expense of the 5th. The ice gets no
  // suggestion, because the expense of 80 on that day was paid in cash. The refunded charge is not
  // listed.
  expect(cargos.map((uno) => [uno.id, uno.sugerido_id])).toEqual([
    ['hielo', null],
    ['otro gas', id(802)],
    ['gas', id(801)],
  ])
  expect(gastos_sin_cargo.map(({ nombre }) => nombre)).toEqual(['Sillas'])

  const administracion = local.servidor.cliente(await local.servidor.token(local.cuentas.admin))
  // Hands back the error instead of throwing, so that those who lose the race can be counted.
  // Amount and date are those of the ice; for 'gas' it is called just to be refused.
  const registrar = async ({ gasto_por_crear }: Cargo) =>
    (
      await administracion.from('expenses').insert({
        id: gasto_por_crear,
        branch_id: centro,
        name: 'Compra con tarjeta',
        amount: 80,
        expense_date: '2026-03-07',
        source: 'mercado_pago',
      })
    ).error
  const hielo = await cargo('hielo')
  const respuestas = await Promise.all([registrar(hielo), registrar(hielo), registrar(hielo)])
  expect(respuestas.filter((error) => !error)).toHaveLength(1)
  expect((await cargo('hielo')).expense_id).toBe(hielo.gasto_por_crear)
  await marcar('hielo', hielo.gasto_por_crear)

  // Half of it comes back later, and is read twice.
  for (const _ of [1, 2]) {
    // reembolsado is the whole sum returned so far, not a further one: after two readings the
    // expense stands at 80 - 40 = 40 and not at 0.
    const leido = {
      id: 'hielo',
      fecha: '2026-03-07 10:00-06',
      estado: 'approved',
      monto: 80,
      reembolsado: 40,
    }
    await local.servidor.base.consultar('select mp_guardar_cargos($1, $2)', [
      empresa,
      JSON.stringify([leido]),
    ])
  }
  expect(await cargo('hielo')).toMatchObject({ gasto_monto: 40 })

  // One finds the expense that is there already, the other makes one from a list that he read before.
  const gas = await cargo('gas')
  await marcar('gas', id(801))
  expect((await registrar(gas))?.message).toBe('Alguien ya aclaró ese cargo')
  await expect(marcar('gas', id(802))).rejects.toThrow('Ese cargo ya tiene su gasto')
  await expect(marcar('gas', null, true)).rejects.toThrow('Ese cargo ya tiene su gasto')
  await expect(marcar('otro gas', id(801))).rejects.toThrow('Ese gasto ya es de otro cargo')
  await marcar('gas', null)
  expect((await cargo('gas')).expense_id).toBeNull()
})

test('a payment that two people write down counts once', async () => {
  await local.servidor.base.ejecutar(
    `insert into fixed_expenses (id, branch_id, name, amount) values ('${id(701)}', '${centro}', 'Renta', 900)`,
  )
  const pagar = async (monto: number) => {
    const administracion = local.servidor.cliente(await local.servidor.token(local.cuentas.admin))
    const pago = {
      branch_id: centro,
      fixed_expense_id: id(701),
      concepto: 'Renta',
      fecha: '2026-03-01',
      monto,
    }
    return (await administracion.from('pagos_fijos').insert(pago)).error?.message ?? 'hecho'
  }
  // Two equal payments and one of another amount: one of the 900 is refused, while the 450 is
  // kept, so a fixed expense can be paid in parts on one day.
  const respuestas = await Promise.all([pagar(900), pagar(900), pagar(450)])
  expect(respuestas.filter((respuesta) => respuesta === 'hecho')).toHaveLength(2)
  expect(respuestas).toContainEqual(expect.stringContaining('Ese pago ya está registrado'))
})

const dia = '2026-03-02'
/**
 * A function, as are the rows below: test.each takes its table while the file loads, before
 * beforeAll has opened local.
 */
const socio = () => ({ branch_id: centro, user_id: local.cuentas.admin })
test.each([
  ['inversion_repartos', () => ({ ...socio(), fecha: dia, monto: 500 }), { monto: 501 }],
  ['inversion_participaciones', () => ({ ...socio(), desde: dia, porcentaje: 25 }), { porcentaje: 5 }],
  [
    'inversion_aportaciones',
    () => ({ branch_id: centro, fecha: dia, monto: 90, concepto: 'Horno' }),
    { concepto: 'Obra' },
  ],
  [
    'additional_income',
    () => ({ branch_id: centro, name: 'Evento', amount: 900, income_date: dia }),
    { name: 'Otro evento' },
  ],
  ['payroll', () => ({ ...socio(), salary: 900 }), { branch_id: id(13) }],
  ['fixed_expenses', () => ({ branch_id: centro, name: 'Gas', amount: 90 }), { name: 'Gas del horno' }],
  ['costos_centrales', () => ({ fecha: dia, monto: 800, concepto: 'Renta' }), { concepto: 'Luz' }],
  [
    'saldos_movimientos',
    () => ({ branch_id: centro, cuenta: 'banco', tipo: 'propinas', fecha: dia, monto: -70 }),
    { concepto: 'Ana' },
  ],
])('two bookkeepers write the same once into %s', async (tabla, fila, otra) => {
  const administracion = local.servidor.cliente(await local.servidor.token(local.cuentas.admin))
  const escribir = async (mas: object) =>
    (await administracion.from(tabla).insert({ ...fila(), ...mas })).error?.message ?? 'hecho'
  // The third row differs from the others in one field, which is enough to make it another record.
  // Sorting puts the refusal first, since a capital letter comes before the small h of 'hecho', so
  // it does not matter which of the equal two lost.
  const respuestas = await Promise.all([escribir({}), escribir({}), escribir(otra)])
  expect(respuestas.sort()).toEqual([expect.stringMatching(/ ya (está registrad|tiene)/), 'hecho', 'hecho'])
})
