/*
 * These tests cover the money shared among partners, transfers between accounts and the view of an
 * investor. Each opens a restaurant, hires people with the role it needs and signs one of them in.
 * What happens behind the screen, such as an expense added meanwhile, is written through the
 * backend; what a role must not do is tried with that person's own connection. The expected
 * amounts follow from the rows inserted here, so a change to one row moves several checks.
 */
import { expect, type Page, test } from '@playwright/test'
import { abrirRestaurante } from './apoyo/restaurante.ts'

/** The tenth of the month before this one, where the restaurant stands. */
function diaDelMesPasado(): string {
  // The en-CA format gives year-month-day, which can be split at the dashes; the time zone decides
  // which month it is around midnight.
  const hoy = new Intl.DateTimeFormat('en-CA', { timeZone: 'America/Mexico_City' }).format(new Date())
  const [ano = 0, mes = 0] = hoy.split('-').map(Number)
  // mes counts from 1 and Date.UTC from 0, so mes - 2 is the month before. In January it is -1,
  // which rolls back to December: 2026 and 1 give 2025-12-10.
  return new Date(Date.UTC(ano, mes - 2, 10)).toISOString().slice(0, 10)
}

/** On the last day of a month the screen begins with that one. */
async function elegirMesPasado(page: Page): Promise<void> {
  await page.getByRole('combobox', { name: 'Mes' }).click()
  // nth counts from 0, so this is the second month on offer. Choosing it by hand makes the test
  // independent of the month the screen begins with.
  await page.getByRole('option').nth(1).click()
}

test('partners share what a month earned, and its figures stay', async ({ page }) => {
  const { backend, sucursal: branch_id, contratar, entrar } = await abrirRestaurante()
  const { correo } = await contratar('admin', 'Ana Ruiz')
  const cocinero = await contratar('cocinero', 'Beto Cruz')
  const dia = diaDelMesPasado()
  // 18:00 UTC is around noon in Mexico City, so the sale falls on the same day in both.
  const momento = `${dia}T18:00:00Z`
  const gasto = { branch_id, name: 'Carne', expense_date: dia, category: 'ingredients' }
  // The three groups do not depend on each other, but within the last the payroll row must exist
  // before its payment, which needs its id. Profit: 300,000 - 130,000 - 10,000 - 60,000 = 100,000.
  await Promise.all([
    backend
      .from('orders')
      .insert({
        branch_id,
        order_type: 'pickup',
        is_takeaway: true,
        status: 'pagado',
        total: 300_000,
        payment_method: 'efectivo',
        created_at: momento,
        paid_at: momento,
      })
      .throwOnError(),
    backend
      .from('expenses')
      .insert([
        { ...gasto, amount: 130_000 },
        { ...gasto, amount: 10_000, por_pagar_a: 'Don Luis' },
      ])
      .throwOnError(),
    backend
      .from('payroll')
      .insert({ branch_id, user_id: cocinero.id, salary: 60_000, payment_frequency: 'monthly' })
      .select('id')
      .single()
      .throwOnError()
      .then(({ data: { id: payroll_id } }) =>
        backend
          .from('pagos_nomina')
          .insert({ branch_id, payroll_id, empleado: 'Beto Cruz', fecha: dia, monto: 60_000 })
          .throwOnError(),
      ),
  ])

  await entrar(page, correo)
  await page.goto(new URL('/pos/contabilidad?tab=reparto', page.url()).href)
  await elegirMesPasado(page)
  await page.getByLabel('ISR (% de ganancia)').fill('10')
  await page.getByLabel('Reserva fija ($)').fill('7500')
  await page.getByRole('button', { name: 'Guardar provisiones' }).click()
  await expect(page.getByText('Provisiones guardadas')).toBeVisible()
  for (const [nombre, parte] of [
    ['Ana', '33.33'],
    ['Beto', '33.33'],
    ['Carla', '33.34'],
  ] as const) {
    await page.getByPlaceholder('Nombre').fill(nombre)
    await page.getByRole('textbox', { name: '%', exact: true }).fill(parte)
    await page.getByRole('button', { name: 'Agregar' }).click()
    await expect(page.getByText(`${nombre} · ${parte} %`)).toBeVisible()
  }
  // The tax is 10% of 100,000, and with the reserve of 7,500 it makes 17,500 of the amount to set
  // aside. What is left to share is 100,000 - 20,000 = 80,000.
  await expect(cifra(page, 'A apartar')).toContainText('$20,000.00')
  await expect(cifra(page, 'Se puede repartir')).toContainText('$80,000.00')

  await page.getByLabel('Dinero disponible hoy (opcional)').fill('50000')
  // Now the cash at hand is the limit: 50,000 less the 20,000 set aside and the 10,000 still owed
  // for an expense leaves 20,000, well under the 80,000 that the profit would allow.
  await expect(cifra(page, 'Se puede repartir')).toContainText('$20,000.00')
  await expect(page.getByText('Limitado por el dinero disponible')).toBeVisible()
  // 33.33% of 20,000 is 6,666 and 33.34% is 6,668, so the three parts add up to the whole without
  // a lost cent.
  await expect(page.getByRole('listitem').filter({ hasText: / · 33/ })).toContainText([
    '$6,666.00',
    '$6,666.00',
    '$6,668.00',
  ])

  // A colleague writes down what the gas cost: nobody distributes it.
  await backend
    .from('expenses')
    .insert({ ...gasto, amount: 1000 })
    .throwOnError()
  // The screen still holds a profit of 100,000, and the expense of 1,000 has made it 99,000. The
  // first press must therefore show the new figure, and only the second leads to the confirmation.
  await page.getByRole('button', { name: 'Registrar reparto' }).click()
  await expect(page.getByText(/^Los números del mes cambiaron/)).toBeVisible()
  await expect(cifra(page, 'Ganancia del mes')).toContainText('$99,000.00')
  await page.getByRole('button', { name: 'Registrar reparto' }).click()
  await page.getByRole('button', { name: 'Registrar', exact: true }).click()
  await expect(page.getByText('Reparto registrado', { exact: true })).toBeVisible()
  await backend
    .from('expenses')
    .insert({ ...gasto, amount: 999 })
    .throwOnError()
  // The expense of 999 came after the month was closed: the profit has to stay at 99,000 and the
  // difference is told beside it.
  await page.reload()
  await elegirMesPasado(page)
  await expect(cifra(page, 'Ganancia del mes')).toContainText('$99,000.00')
  await expect(cifra(page, 'Ganancia del mes')).toContainText('Mes cerrado')
  await expect(page.getByText(/cambió: ganancia −\$999\.00/)).toBeVisible()

  await page.getByRole('tab', { name: 'Inversión' }).click()
  await page.getByRole('button', { name: 'Reabrir' }).click()
  await expect(page.getByRole('alertdialog')).toContainText('$99,000.00')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Reabrir' }).click()
  // Opening the month again must not wipe out the figure it was closed with.
  await expect(page.getByText(/estuvo cerrado con una ganancia de \$99,000\.00/)).toBeVisible()
})

/**
 * The label must match exactly, and the whole div around it is returned, so notes such as "Mes
 * cerrado" can be checked too. The test above may use it although it is declared here, since tests
 * run after the module has loaded.
 */
const cifra = (page: Page, etiqueta: string) =>
  page.locator('dl > div').filter({ has: page.getByText(etiqueta, { exact: true }) })

test('money that moves between the accounts leaves one and reaches the other', async ({ page }) => {
  const { sucursal: branch_id, contratar, comoPersona, entrar } = await abrirRestaurante()
  const { correo } = await contratar('admin', 'Ana Ruiz')
  const colega = await contratar('co_admin', 'Olga Paz')
  await entrar(page, correo)
  await page.goto(new URL('/pos/contabilidad', page.url()).href)
  const [banco, efectivo] = [/Cuenta bancaria/, /Efectivo/].map((name) =>
    page.getByRole('button', { name }),
  ) as [ReturnType<Page['getByRole']>, ReturnType<Page['getByRole']>]
  // Waiting until the dialog is gone means that the next click does not land on it.
  const guardar = async (campo: string, monto: string) => {
    await page.getByLabel(campo, { exact: true }).fill(monto)
    await page.getByRole('button', { name: 'Guardar' }).click()
    await expect(page.getByRole('dialog')).toBeHidden()
  }

  await banco.click()
  await page.getByRole('button', { name: 'Capturar saldo real' }).click()
  await guardar('Saldo real', '10000')
  await expect(banco).toContainText('$10,000.00')
  await efectivo.click()
  await page.getByRole('button', { name: 'Capturar saldo real' }).click()
  await guardar('Saldo real', '2000')
  await expect(efectivo).toContainText('$2,000.00')
  await page.getByRole('button', { name: 'Registrar movimiento' }).click()
  await expect(page.getByRole('combobox', { name: 'Movimiento' })).toHaveText(
    'Depósito de efectivo a la cuenta',
  )
  // One entry moves both balances: 10,000 + 500 in the bank and 2,000 - 500 in cash.
  await guardar('Monto', '500')
  await expect(banco).toContainText('$10,500.00')
  await expect(efectivo).toContainText('$1,500.00')

  await page
    .getByRole('listitem')
    .filter({ hasText: 'Depósito' })
    .getByRole('button', { name: 'Borrar movimiento' })
    .click()
  await expect(page.getByText('¿Borrar este movimiento de las dos cuentas?')).toBeVisible()
  await page.getByRole('button', { name: 'Borrar', exact: true }).click()
  // Deleting it from one account has to undo both sides, back to the two captured balances.
  await expect(banco).toContainText('$10,000.00')
  await expect(efectivo).toContainText('$2,000.00')

  // Written straight to the table with the colleague's own connection, so it is the database and
  // not a hidden button that has to refuse. The error is returned here because throwOnError is
  // left out.
  const { error } = await (await comoPersona(colega.correo))
    .from('saldos_movimientos')
    .insert({ branch_id, cuenta: 'banco', tipo: 'conteo', fecha: '2026-01-01', monto: 1 })
  expect(error).not.toBeNull()
})

test('who invested sees the branch of the share, and no books', async ({ page }) => {
  const { backend, empresa, sucursal: branch_id, contratar, comoPersona, entrar } = await abrirRestaurante()
  const { id: user_id, correo } = await contratar('inversionista', 'Sofía Mora')
  await backend
    .from('inversion_participaciones')
    .insert({ branch_id, user_id, porcentaje: 25, desde: '2026-01-01' })
    .throwOnError()
  // A second branch of the same company, in which the investor has no share: belonging to the
  // company must not be enough.
  const { data: otra } = await backend
    .from('branches')
    .insert({ company_id: empresa, name: 'Playa', slug: 'playa' })
    .select('id')
    .single()
    .throwOnError()

  await entrar(page, correo)
  await expect(page).toHaveURL(/\/pos\/inversionista$/)
  await expect(page.getByRole('heading', { name: 'Mi inversión' })).toBeVisible()
  await expect(page.getByText('Sofía Mora · 25 %')).toBeVisible()
  // Going to the address of the books directly has to lead back as well, not just the landing
  // after sign-in.
  await page.goto(new URL('/pos/contabilidad', page.url()).href)
  await expect(page).toHaveURL(/\/pos\/inversionista$/)

  // Asks for the other branch without the screen, and the exact message shows that the missing
  // share is the reason for the refusal.
  const { error } = await (await comoPersona(correo)).rpc('panel_inversionista', {
    p_branch: otra.id,
    p_mes: '2026-01-01',
  })
  expect(error?.message).toBe('No tienes participación en esta sucursal')
})
