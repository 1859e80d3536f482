// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { subirArchivo } from '@/core/archivos/subirArchivo.ts'
import { marcarEnLinea, marcarSinConexion } from '@/core/conexion/conexion.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'

vi.mock('@/core/backend/tokenDeSesion.ts', () => ({ tokenDeSesion: async () => null }))
afterEach(() => void vi.unstubAllGlobals())

const subir = () => subirArchivo('recibos', 'gas.jpg', new Blob(['foto']))
const yaEsta = { statusCode: '409', error: 'Duplicate', message: 'The resource already exists' }

test('a file that is there already was stored, and one that a hotel’s page has swallowed was not', async () => {
  fingirBackend({ 'gas.jpg': () => Response.json(yaEsta, { status: 400 }) })
  await subir()
  fingirBackend({ 'gas.jpg': () => new Response('<html>', { headers: { 'content-type': 'text/html' } }) })
  await expect(subir()).rejects.toThrow('Failed to fetch')
})

test('a file that a dead line has swallowed is sent again once the line is back', async () => {
  let tragada = true
  const pedidas = fingirBackend({
    health: () => ({}),
    'gas.jpg': () => (tragada ? new Promise(() => {}) : { Id: '1', Key: 'recibos/gas.jpg' }),
  })
  const subida = subir()
  await vi.waitFor(() => expect(pedidas).toContain('gas.jpg'))
  marcarSinConexion()
  tragada = false
  marcarEnLinea()
  await subida
  expect(pedidas.filter((nombre) => nombre === 'gas.jpg')).toHaveLength(2)
})
