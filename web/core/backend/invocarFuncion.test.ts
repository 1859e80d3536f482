import { afterEach, expect, test, vi } from 'vitest'
import { invocarFuncion } from '@/core/backend/invocarFuncion.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'

afterEach(() => vi.unstubAllGlobals())

const rechazo = { error: 'Selecciona la sucursal', code: 'x' }

test.each([
  ['an error status', () => Response.json(rechazo, { status: 400 }), rechazo],
  ['a success status', () => ({ error: rechazo.error }), { error: rechazo.error, code: null }],
  ['no words', () => new Response('<html>', { status: 500 }), { error: null, code: null }],
])('a refusal with %s is told in the words of the function', async (_caso, contestar, { error, code }) => {
  fingirBackend({ pedidos: contestar })
  expect(await invocarFuncion('pedidos', {})).toMatchObject({
    datos: null,
    fallo: { mensaje: error, codigo: code },
  })
})

test('an answer is handed on, and silence is told as such', async () => {
  fingirBackend({ pedidos: () => ({ success: true }) })
  expect(await invocarFuncion('pedidos', {})).toEqual({ datos: { success: true }, fallo: null })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const pagina = () => new Response('<html>', { headers: { 'content-type': 'text/html' } })
  for (const contestar of [() => Promise.reject(new TypeError('Failed to fetch')), pagina]) {
    fingirBackend({ pedidos: contestar })
    const { fallo } = await invocarFuncion('pedidos', {})
    expect(fallo?.mensaje).toMatch(/no contestó/)
  }
})
