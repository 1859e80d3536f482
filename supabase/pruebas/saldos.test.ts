/*
 * Checks the balances of a branch's bank and cash accounts, which start from the last count of
 * each and add or take away what has moved since. One large set of rows, written before the tests,
 * puts amounts on both sides of the counts, so the expected sums show which rows went in. The
 * tests must run in order on that data: the second adds a newer cash count and the third deletes
 * the bank's movements.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

// The bank was counted at noon of the 10th, on that day. The cash of the 10th was written down two days later.

let local: Taqueria
beforeAll(async () => {
  local = await abrirTaqueria()
  const { centro, empresa } = casa
  // Counts are ranked by their day, not by when they were written: the bank's 5 of 1 February was
  // entered on the 15th and still loses to the 1000 of the 10th. The sessions borrow account and
  // company ids as known uuids; the one with the company's id is the open drawer, to which the
  // withdrawal and the cash order belong. The expenses are powers of two, so a sum has only one
  // reading, and the 32 can be found by its amount in the update that pays it.
  await local.servidor.base.ejecutar(`
    update branches set timezone = 'America/Mexico_City' where id = '${centro}';
    insert into saldos_movimientos (branch_id, cuenta, tipo, fecha, monto, created_at) values
      ('${centro}', 'banco', 'conteo', '2026-02-01', 5, '2026-02-15'),
      ('${centro}', 'banco', 'conteo', '2026-02-10', 1000, '2026-02-10 12:00-06'),
      ('${centro}', 'efectivo', 'conteo', '2026-02-10', 200, '2026-02-12 09:00-06'),
      ('${centro}', 'efectivo', 'otro', '2026-02-10', 999, '2026-02-12 10:00-06'),
      ('${centro}', 'banco', 'otro', '2026-02-11', -5, '2026-02-11'),
      ('${centro}', 'banco', 'propinas', '2026-02-10', -12, '2026-02-10 12:01-06'),
      ('${centro}', 'efectivo', 'deposito', '2026-02-11', -50, '2026-02-11'),
      ('${centro}', 'banco', 'deposito', '2026-02-11', 50, '2026-02-11');
    insert into saldos_movimientos (branch_id, cuenta, tipo, fecha, monto, de_caja)
      values ('${centro}', 'efectivo', 'propinas', '2026-02-12', -5, true);

    insert into cash_register_sessions (id, user_id, branch_id, status, opening_balance, actual_cash, opened_at, closed_at) values
      ('${local.cuentas.cajero}', '${local.cuentas.cajero}', '${centro}', 'closed', 100, 900, '2026-02-10 08:00-06', '2026-02-10 23:00-06'),
      ('${local.cuentas.admin}', '${local.cuentas.admin}', '${centro}', 'closed', 500, 580, '2026-02-11 08:00-06', '2026-02-11 23:00-06'),
      ('${empresa}', '${local.cuentas.cajero}', '${centro}', 'open', 300, null, '2026-02-12 08:00-06', null);
    insert into cash_withdrawals (session_id, amount, reason, user_id, branch_id)
      values ('${empresa}', 5, 'Hielo', '${local.cuentas.cajero}', '${centro}');
    insert into orders (branch_id, order_type, status, total, tips, payment_method, paid_online, created_at, paid_at, cash_session_id)
    select '${centro}', 'pickup', 'pagado', total, propina, metodo, metodo = 'tarjeta_web', pedido::timestamptz, pagado::timestamptz,
      case when metodo = 'efectivo' then '${empresa}'::uuid end
    from (values
      (100, 10, 'tarjeta', '2026-02-10 11:00-06', '2026-02-10 11:59-06'),
      (200, 20, 'tarjeta', '2026-02-10 11:00-06', '2026-02-10 12:01-06'),
      (50, 0, 'transferencia', '2026-02-11', '2026-02-11'),
      (300, 0, 'tarjeta_web', '2026-02-10 11:00-06', '2026-02-10 13:00-06'),
      (100, 0, 'tarjeta_web', '2026-02-10 12:30-06', '2026-02-10 13:00-06'),
      (45, 0, 'efectivo', '2026-02-12 13:00-06', '2026-02-12 13:00-06')) v (total, propina, metodo, pedido, pagado);
    insert into mp_cobros (company_id, id, fecha, estado, monto, comision) values
      ('${empresa}', '1', '2026-02-10 11:59-06', 'approved', 110, 4), ('${empresa}', '2', '2026-02-10 12:01-06', 'approved', 220, 8);

    insert into expenses (branch_id, name, amount, expense_date, created_at, por_pagar_a, pagado_en, pago_anotado_at) values
      ('${centro}', 'Before the count', 1, '2026-02-10', '2026-02-10 11:00-06', null, null, null),
      ('${centro}', 'After it', 2, '2026-02-10', '2026-02-10 13:00-06', null, null, null),
      ('${centro}', 'Of the day before, written down late', 4, '2026-02-09', '2026-02-12', null, null, null),
      ('${centro}', 'Owed', 8, '2026-02-11', '2026-02-11', 'Luis', null, null),
      ('${centro}', 'Owed, paid before the count', 16, '2026-02-05', '2026-02-05', 'Luis', '2026-02-10', '2026-02-10 11:00-06'),
      ('${centro}', 'Owed, paid after it', 32, '2026-02-05', '2026-02-05', 'Luis', null, null),
      ('${centro}', 'Next year', 64, current_date + 365, now(), null, null, null);
    update expenses set pagado_en = '2026-02-10' where amount = 32;
    insert into additional_income (branch_id, name, amount, income_date) values ('${centro}', 'Renta', 60, '2026-02-11');
    insert into pagos_nomina (branch_id, empleado, fecha, monto) values ('${centro}', 'Ana', '2026-02-11', 30);
    insert into pagos_fijos (branch_id, concepto, fecha, monto) values ('${centro}', 'Luz', '2026-02-11', 20);
    insert into inversion_repartos (branch_id, user_id, fecha, monto)
      values ('${centro}', '${local.cuentas.admin}', '2026-02-11', 40);`)
})
afterAll(() => local.cerrar())

const saldos = () =>
  local.llamar<Record<string, unknown>>('admin', 'saldos_cuentas', { p_branch: casa.centro })

// In the bank, 1000 + 464.34 - 141 = 1323.34. The terminal's 212 is the 220 paid at 12:01 less the
// commission of 8; the payment of 11:59 was in the count. Online sales go by when the order was
// made: the 300 ordered at 11:00 is out although paid at 13:00, and the 100 of 12:30 arrives as
// 92.34. Expenses are 2 + 32 = 34; the unpaid 8, the 4 dated the day before and the future 64 stay
// out.
test('an account holds its last count and what has moved since', async () => {
  const { movimientos, ...cuentas } = await saldos()
  // In cash, 200 + 80 + 40 - 50 = 270. This count covers the whole of the 10th, so that evening's
  // drawer and the 999 dated that day are out. The drawer of the 11th brings 580 - 500 = 80 and
  // the open one 45 - 5 = 40, without its opening 300. Tips paid are 12 + 5 = 17: the 5 marked
  // de_caja counts there but not among the cash movements.
  expect(cuentas).toEqual({
    banco: {
      saldo: 1323.34,
      conteo: { fecha: '2026-02-10', monto: 1000 },
      entradas: { terminal: 212, en_linea: 92.34, transferencias: 50, otros_ingresos: 60, movimientos: 50 },
      salidas: { gastos: 34, nomina: 30, fijos: 20, repartos: 40, movimientos: 17 },
    },
    efectivo: {
      saldo: 270,
      conteo: { fecha: '2026-02-10', monto: 200 },
      entradas: { cortes: 80, caja_abierta: 40, movimientos: 0 },
      salidas: { movimientos: 50 },
    },
    propinas: { cobradas: 20, pagadas: 17, desde: '2026-02-10' },
  })
  // The list holds counts and movements of both accounts, newest day first, and keeps the count
  // that was superseded.
  expect(movimientos).toHaveLength(9)
  expect(movimientos).toMatchObject({
    0: { fecha: '2026-02-12', de_caja: true },
    8: { fecha: '2026-02-01', monto: 5 },
  })
})

test('what was counted in the night after its day has the evening’s drawers in it', async () => {
  const { centro } = casa
  // The drawer of the 11th now closes at 01:00 on the 12th and the count of the 11th is written at
  // 01:30, with one movement dated the 12th before it and one after.
  await local.servidor.base.ejecutar(`
    update cash_register_sessions set closed_at = '2026-02-12 01:00-06' where closed_at = '2026-02-11 23:00-06';
    insert into saldos_movimientos (branch_id, cuenta, tipo, fecha, monto, created_at) values
      ('${centro}', 'efectivo', 'otro', '2026-02-12', -7, '2026-02-12 00:30-06'),
      ('${centro}', 'efectivo', 'conteo', '2026-02-11', 500, '2026-02-12 01:30-06'),
      ('${centro}', 'efectivo', 'otro', '2026-02-12', -3, '2026-02-12 09:00-06')`)
  // 500 + 40 - 3 = 537: the drawer closed at 01:00 and the 7 taken out at 00:30 are already in the
  // 500.
  expect((await saldos()).efectivo).toEqual({
    saldo: 537,
    conteo: { fecha: '2026-02-11', monto: 500 },
    entradas: { cortes: 0, caja_abierta: 40, movimientos: 0 },
    salidas: { movimientos: 3 },
  })
  // The next morning it is still the cash of that evening.
  await local.servidor.base.ejecutar(
    `update saldos_movimientos set created_at = '2026-02-12 10:00-06' where monto = 500`,
  )
  // Written at 10:00, the count no longer reaches up to its own hour: both movements of the 12th
  // now come after it, 7 + 3 = 10, while the drawer closed at 01:00 still belongs to the evening
  // counted.
  expect((await saldos()).efectivo).toMatchObject({ entradas: { cortes: 0 }, salidas: { movimientos: 10 } })
})

test('an account that was never counted has no balance, and managers of a shift learn none', async () => {
  // Runs last because it removes the bank's counts for good. Without a count there is no point to
  // start from, so the balance is 0 with nothing listed, rather than a sum of all that ever moved,
  // and the tips are left out altogether.
  await local.servidor.base.ejecutar(`delete from saldos_movimientos where cuenta = 'banco'`)
  const { banco, propinas } = await saldos()
  expect(banco).toEqual({ saldo: 0, conteo: null, entradas: {}, salidas: {} })
  expect(propinas).toBeUndefined()
  for (const quien of ['encargado', 'vecino'] as const) {
    await expect(local.llamar(quien, 'saldos_cuentas', { p_branch: casa.centro })).rejects.toThrow(
      'No tienes permiso',
    )
  }
})
