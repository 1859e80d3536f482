// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CLAVE_SESION, fingirBackend, guardarSesion, sesionDe } from '@/core/pruebas/backendFingido.ts'
import { ConexionDispositivo } from '@/kitchen/dispositivo/ConexionDispositivo.ts'
import { leerCredencial } from '@/kitchen/dispositivo/CredencialCocina.ts'
import { clasificarErrorCocina } from '@/kitchen/dispositivo/conectarDispositivoCocina.ts'

const credencial = { company: 'e1', branch: 'b1', codigo: '246810' }
let conexion: ConexionDispositivo

beforeEach(() => {
  vi.useFakeTimers()
  conexion = new ConexionDispositivo()
})
afterEach(() => {
  conexion.descansar()
  vi.useRealTimers()
  vi.unstubAllGlobals()
  localStorage.clear()
})

const rechazar = (status: number, cuerpo: object = {}) => Response.json(cuerpo, { status })
const abierta = { 'kitchen-auth': () => sesionDe('tableta'), user: () => sesionDe('tableta').user }

test.each([
  [403, { error: 'El código fue revocado' }, 'invalido'],
  [401, { error: 'CÓDIGO DE COCINA INVÁLIDO' }, 'invalido'],
  [403, { code: 'sucursal_invalida' }, 'invalido'],
  [401, { code: 'otra_cosa', error: 'Falta la sesión' }, 'reintentar'],
  [429, { code: 'codigo_invalido' }, 'reintentar'],
  [500, null, 'reintentar'],
])('a %d with %j means: %s', (status, cuerpo, tipo) => {
  expect(clasificarErrorCocina(status, cuerpo)).toBe(tipo)
})

test('a code typed once opens the tablet ever after, and is nowhere to be read', async () => {
  fingirBackend({ 'kitchen-auth': () => rechazar(401, { code: 'codigo_invalido' }) })
  await conexion.conectar(credencial)
  expect(conexion.leer()).toMatchObject({ conectando: false, error: expect.stringContaining('incorrecto') })

  fingirBackend(abierta)
  await conexion.conectar(credencial)
  expect(localStorage.getItem(CLAVE_SESION)).toContain('tableta')
  expect(JSON.stringify({ ...localStorage })).not.toContain(credencial.codigo)
  expect([await leerCredencial('e1'), await leerCredencial(null), await leerCredencial('e2')]).toEqual([
    credencial,
    credencial,
    null,
  ])
})

test('a cashier who has signed in meanwhile, in another window, stays signed in', async () => {
  fingirBackend({
    ...abierta,
    'kitchen-auth': () => {
      guardarSesion(sesionDe('eva'))
      return sesionDe('tableta')
    },
  })
  await conexion.conectar(credencial)
  expect(localStorage.getItem(CLAVE_SESION)).toContain('renovar-eva')
})

test('by itself it tries with longer and longer pauses, until the code is refused', async () => {
  fingirBackend(abierta)
  await conexion.conectar(credencial)
  conexion.descansar()
  localStorage.removeItem(CLAVE_SESION)

  let status = 500
  const pedidas = fingirBackend({ 'kitchen-auth': () => rechazar(status, { error: 'Código inválido' }) })
  conexion.buscar('e1')
  expect(conexion.leer().automatica).toBe(true)
  const esperas: number[] = []
  for (let vez = 1; vez <= 7; vez++) {
    await vi.waitFor(() => expect(conexion.leer().reintento).not.toBeNull())
    const espera = (conexion.leer().reintento?.en ?? 0) - Date.now()
    esperas.push(Math.round(espera / 1_000))
    status = vez === 6 ? 429 : 500
    await vi.advanceTimersByTimeAsync(espera)
  }
  expect(esperas).toEqual([2, 4, 8, 16, 32, 60, 60])
  expect(pedidas.length).toBeGreaterThan(6)

  status = 401
  await vi.advanceTimersByTimeAsync(60_000)
  await vi.waitFor(() => expect(conexion.leer().error).toContain('ya no es válido'))
  expect(await leerCredencial('e1')).toBeNull()
})
