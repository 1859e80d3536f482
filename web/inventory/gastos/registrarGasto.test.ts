/*
 * Checks what registrarGasto does when the insert is refused as a duplicate: a stored row equal to
 * the form counts as success, a differing one rejects.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { registrarGasto } from '@/inventory/gastos/registrarGasto.ts'

afterEach(() => vi.unstubAllGlobals())

const hielo = {
  id: 'g',
  branch_id: 'centro',
  name: 'Hielo',
  amount: 100,
  expense_date: '2027-01-01',
  category: null,
  evidence_url: null,
  notes: null,
}

test('an expense that was changed after its answer got lost is not said to be stored as changed', async () => {
  fingirBackend({
    expenses: ({ metodo }) =>
      metodo === 'GET'
        ? hielo
        : Response.json({ code: '23505', message: 'duplicate key value' }, { status: 409 }),
  })
  // The stored 100 differs from the typed 150, so this rejects; the unchanged expense after it
  // resolves.
  await expect(registrarGasto({ ...hielo, amount: 150 })).rejects.toThrow('Ya quedó registrado como estaba')
  await expect(registrarGasto(hielo)).resolves.toBeUndefined()
})
