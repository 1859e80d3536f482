// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'

const HORA_MS = 3_600_000

test('a till that is started without network goes on by the backend’s clock', async () => {
  const abrir = () => {
    // Loads the module anew, so that only what was stored on the device carries over.
    vi.resetModules()
    return import('@/core/conexion/horaServidor.ts')
  }
  const date = new Date(Date.now() + 4 * HORA_MS).toUTCString()
  const antes = await abrir()
  antes.notarHoraServidor(new Response(null, { headers: { date } }))
  const despues = await abrir()
  // Rounded to hours, because the header carries whole seconds and some time passes between the
  // readings.
  expect(Math.round((despues.ahoraServidor() - Date.now()) / HORA_MS)).toBe(4)
  localStorage.clear()
})
