// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { enviarCodigoTelefono, verificarCodigoTelefono } from '@/site/cliente/verificarTelefono.ts'

// The tests run without a session token. The last expectation depends on it: the code is accepted,
// yet the call that needs the customer signed in is refused.
vi.mock('@/core/backend/tokenDeSesion.ts', () => ({ tokenDeSesion: async () => null }))
afterEach(() => void vi.unstubAllGlobals())

const contestar = (respuesta: unknown) => fingirBackend({ 'verificar-telefono': () => respuesta })

test('a code tells how long to wait for the next one, or why it was not sent', async () => {
  // No `espera` in the answer: `Number(undefined)` is NaN, so the 60 seconds by default apply.
  contestar({ ok: true })
  expect(await enviarCodigoTelefono('5512345678')).toBe(60)
  contestar({ ok: true, espera: 45 })
  expect(await enviarCodigoTelefono('5512345678')).toBe(45)
  contestar(Response.json({ ok: false, espera: 30, error: 'Espera un poco' }, { status: 429 }))
  await expect(enviarCodigoTelefono('5512345678')).rejects.toThrow('Espera un poco')
  fingirBackend({})
  await expect(enviarCodigoTelefono('5512345678')).rejects.toThrow('No se pudo conectar. Revisa tu internet.')
})

test('a right code still needs the customer to be signed in', async () => {
  // `ok` alone proves nothing here. Without a `token` the code counts as wrong, and the backend
  // gave no message of its own to show instead.
  contestar({ ok: true })
  await expect(verificarCodigoTelefono('5512345678', '111111')).rejects.toThrow('Código incorrecto.')
  contestar({ ok: true, token: 'prueba' })
  await expect(verificarCodigoTelefono('5512345678', '123456')).rejects.toThrow(
    'Inicia sesión para continuar',
  )
})
