// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { REPETIDA, SIN_FILA } from '@/core/backend/codigosDeRechazo.ts'
import { borrarFila, cambiarFila, crearFila, fijarEnFila, yaQuedo } from '@/core/backend/filas.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'

afterEach(() => void vi.unstubAllGlobals())

test.each([
  { cual: 'of an earlier try whose answer got lost', propia: true, codigo: undefined },
  { cual: 'of somebody else with the same number', propia: false, codigo: REPETIDA },
])('a row that is there already is the one $cual', async ({ propia, codigo }) => {
  const escrito: unknown[] = []
  const rechazar = (code: string) => Response.json({ code, message: '' }, { status: 409 })
  fingirBackend({
    restaurant_tables: ({ metodo, cuerpo }) => {
      escrito.push(cuerpo)
      if (metodo === 'POST') return rechazar(REPETIDA)
      return propia ? { id: 'mesa' } : rechazar(SIN_FILA)
    },
  })
  const error = await crearFila('restaurant_tables', 'mesa', { branch_id: 'centro', table_number: 7 })
  expect(error?.code).toBe(codigo)
  // Nobody may write the branch of a row that exists.
  expect(escrito).toEqual([{ id: 'mesa', branch_id: 'centro', table_number: 7 }, { table_number: 7 }])
})

test('a form writes what it changed, and what an unanswered try may have changed', async () => {
  const escrito: unknown[] = []
  let llega = true
  fingirBackend({
    suppliers: ({ cuerpo }) => {
      escrito.push(cuerpo)
      return llega ? { id: 'bimbo' } : Response.json({ code: '57014', message: '' }, { status: 504 })
    },
  })
  const leido = { id: 'bimbo', name: 'Bimbo', notes: null }
  const guardar = (notes: string | null) => cambiarFila('suppliers', leido, { name: 'Bimbo', notes })
  expect(await guardar(null)).toBeNull()
  llega = false
  expect(await guardar('Martes')).not.toBeNull()
  llega = true
  // Typed back to what was read: the note may be stored by now.
  expect(await guardar(null)).toBeNull()
  expect(await guardar(null)).toBeNull()
  expect(escrito).toEqual([{ notes: 'Martes' }, { notes: null }])
})

test('a press that moves a state on finds the row in the state that it was seen in alone', async () => {
  const filtros: string[] = []
  fingirBackend({
    expenses: ({ url }) => {
      filtros.push(`${url.searchParams.get('id')} ${url.searchParams.get('pagado_en')}`)
      return { id: 'gas' }
    },
  })
  await fijarEnFila('expenses', 'gas', { pagado_en: '2027-01-02' }, { pagado_en: null })
  await fijarEnFila('expenses', 'gas', { pagado_en: null }, { pagado_en: '2027-01-02' })
  expect(filtros).toEqual(['eq.gas is.null', 'eq.gas eq.2027-01-02'])
})

test('what the browser has sent twice was done: a row is gone, or holds what was wanted', async () => {
  const filas: Record<string, object | null> = { ida: null, ajena: { id: 'ajena', status: 'open' } }
  fingirBackend({
    repair_tickets: ({ url, metodo }) => {
      if (metodo === 'DELETE') return Response.json({ code: SIN_FILA, message: '' }, { status: 406 })
      const fila = filas[url.searchParams.get('id')?.slice(3) ?? '']
      return fila ? [fila] : []
    },
  })
  expect(await borrarFila('repair_tickets', 'ida')).toBeNull()
  // Still there: the policies keep it from this person.
  expect((await borrarFila('repair_tickets', 'ajena'))?.code).toBe(SIN_FILA)
  expect(await yaQuedo('repair_tickets', 'ajena', { status: 'open' })).toBe(true)
  expect(await yaQuedo('repair_tickets', 'ajena', { status: 'resolved' })).toBe(false)
  expect(await yaQuedo('repair_tickets', 'ida', { status: 'open' })).toBe(false)
})
