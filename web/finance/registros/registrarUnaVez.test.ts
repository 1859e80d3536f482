/*
 * Runs the insert against a fake backend that already holds the row, and checks both outcomes: a
 * refusal when a field differs, null when all agree.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { registrarUnaVez } from '@/finance/registros/registrarUnaVez.ts'

afterEach(() => vi.unstubAllGlobals())

const hielo = {
  id: 'g',
  branch_id: 'centro',
  name: 'Hielo',
  amount: 100,
  expense_date: '2027-01-01',
  category: null,
}

test('an expense that was changed after its answer got lost is not said to be stored as changed', async () => {
  // The 409 with 23505 sends both calls to the read-back, where 150 meets the stored 100.
  fingirBackend({
    expenses: ({ metodo }) =>
      metodo === 'GET'
        ? hielo
        : Response.json({ code: '23505', message: 'duplicate key value' }, { status: 409 }),
  })
  const cambiado = await registrarUnaVez('expenses', { ...hielo, amount: 150 })
  expect(cambiado?.message).toMatch('Ya quedó registrado como estaba')
  expect(await registrarUnaVez('expenses', hielo)).toBeNull()
})
