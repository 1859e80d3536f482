// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { anunciarSesion } from '@/core/backend/sesionGuardada.ts'
import type { PermisoSinConexion } from '@/core/conexion/permisoSinConexion.ts'
import {
  CLAVE_SESION,
  fingirBackend,
  fingirRed,
  guardarSesion,
  sesionDe,
} from '@/core/pruebas/backendFingido.ts'
import { recordarTokenPush } from '@/core/sesion/avisosDelTelefono.ts'
import { ControlSesion } from '@/core/sesion/ControlSesion.ts'
import { resumirSesion } from '@/core/sesion/EstadoSesion.ts'

const CLAVE_PERMISO = 'tavrix-permiso-sin-conexion'
const HORA = 3_600_000
let terminar = () => {}

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date('2027-01-01T20:00:00Z') })
  fingirBackend({ health: () => ({}) })
  fingirRed(true)
  await vi.advanceTimersByTimeAsync(0)
})

afterEach(() => {
  terminar()
  vi.useRealTimers()
  vi.restoreAllMocks()
  localStorage.clear()
})

/** A page that has just been opened, with what the device remembers. */
async function abrirPagina() {
  const olvidarDatos = vi.fn()
  const control = new ControlSesion(olvidarDatos)
  terminar = control.iniciar()
  await vi.advanceTimersByTimeAsync(0)
  return {
    control,
    olvidarDatos,
    fase: () => control.leer().fase,
    resumen: () => resumirSesion(control.leer()),
  }
}

function guardarPermiso(vigencia = 10 * HORA) {
  const permiso: Partial<PermisoSinConexion> = {
    v: 1,
    user_id: 'ana',
    role: 'cajero',
    company_id: 'e1',
    company: { id: 'e1', slug: 'demo' } as PermisoSinConexion['company'],
    vence_en: Date.now() + vigencia,
  }
  localStorage.setItem(CLAVE_PERMISO, JSON.stringify(permiso))
}

const personal = {
  health: () => ({}),
  profiles: () => [{ company_id: 'e1', full_name: 'Ana' }],
  user_roles: () => [{ role: 'cajero' }],
  logout: () => new Response(null, { status: 204 }),
}
const falloDelServidor = () => Response.json({ code: 'XX000', message: 'falla' }, { status: 500 })

test('without network, the permit gives restaurant and role at once and nobody is asked', async () => {
  guardarSesion(sesionDe('ana'))
  guardarPermiso()
  fingirRed(false)
  const pedidas = fingirBackend({})
  const { resumen } = await abrirPagina()
  expect(resumen()).toMatchObject({
    role: 'cajero',
    companyId: 'e1',
    sinConexion: true,
    permisoVencido: false,
  })
  expect(pedidas).toEqual([])
})

test('a permit that has run out gives nothing, until the network is back', async () => {
  guardarSesion(sesionDe('ana'))
  guardarPermiso(-1)
  fingirRed(false)
  const { resumen } = await abrirPagina()
  expect(resumen()).toMatchObject({ role: null, companyId: null, sinConexion: true, permisoVencido: true })

  fingirBackend(personal)
  fingirRed(true)
  await vi.advanceTimersByTimeAsync(0)
  expect(resumen()).toMatchObject({ role: 'cajero', sinConexion: false, permisoVencido: false })
  const permiso = JSON.parse(localStorage.getItem(CLAVE_PERMISO) ?? '')
  expect(permiso).toMatchObject({ role: 'cajero', email: 'ana@demo.test', vence_en: Date.now() + 18 * HORA })

  // It counts from the last time on line, not from the sign-in.
  await vi.advanceTimersByTimeAsync(17 * HORA)
  const renovada = sesionDe('ana')
  guardarSesion(renovada)
  anunciarSesion(renovada)
  await vi.advanceTimersByTimeAsync(0)
  expect(JSON.parse(localStorage.getItem(CLAVE_PERMISO) ?? '').vence_en).toBe(Date.now() + 18 * HORA)
})

test('when a silent network keeps an expired session from renewal, work starts after four seconds', async () => {
  guardarSesion(sesionDe('ana', -60))
  guardarPermiso()
  let renovar = (_sesion: unknown) => {}
  fingirBackend({ ...personal, token: () => new Promise((listo) => (renovar = listo)) })
  const { resumen, fase } = await abrirPagina()
  await vi.advanceTimersByTimeAsync(3_999)
  expect(fase()).toBe('confirmando')
  await vi.advanceTimersByTimeAsync(1)
  expect(resumen()).toMatchObject({ role: 'cajero', sinConexion: true })

  renovar(sesionDe('ana'))
  await vi.advanceTimersByTimeAsync(20_000)
  expect(resumen()).toMatchObject({ role: 'cajero', sinConexion: false })
})

test('a role that could not be read is asked for again: by signing in, and when the network is back', async () => {
  guardarSesion(sesionDe('ana'))
  fingirBackend({ ...personal, profiles: falloDelServidor })
  const { control, resumen, fase } = await abrirPagina()
  expect(fase()).toBe('sinConfirmar')
  expect(resumen()).toMatchObject({ role: null, roleLoading: false })

  fingirBackend({ ...personal, token: () => sesionDe('ana') })
  await control.signIn('ana@demo.test', 'secreta')
  expect(resumen().roleLoading).toBe(true)
  await vi.advanceTimersByTimeAsync(0)
  expect(resumen().role).toBe('cajero')

  await control.signOut()
  fingirBackend({ token: () => sesionDe('ana') })
  await control.signIn('ana@demo.test', 'secreta')
  await vi.advanceTimersByTimeAsync(0)
  expect(fase()).toBe('sinConfirmar')
  fingirBackend(personal)
  await vi.advanceTimersByTimeAsync(20_000)
  expect(resumen().role).toBe('cajero')
})

test('the answer for one person never reaches the next', async () => {
  guardarSesion(sesionDe('ana'))
  let contestarAna = (_filas: unknown) => {}
  fingirBackend({
    ...personal,
    profiles: ({ url }) =>
      url.searchParams.get('user_id') === 'eq.ana'
        ? new Promise((listo) => (contestarAna = listo))
        : [{ company_id: 'e2' }],
    user_roles: ({ url }) => [{ role: url.searchParams.get('user_id') === 'eq.ana' ? 'admin' : 'mesero' }],
    token: () => sesionDe('beto'),
  })
  const { control, olvidarDatos, resumen } = await abrirPagina()
  await control.signIn('beto@demo.test', 'secreta')
  await vi.advanceTimersByTimeAsync(0)
  contestarAna([{ company_id: 'e1' }])
  await vi.advanceTimersByTimeAsync(0)
  expect(resumen()).toMatchObject({ role: 'mesero', companyId: 'e2' })
  expect(JSON.parse(localStorage.getItem(CLAVE_PERMISO) ?? '').user_id).toBe('beto')
  expect(olvidarDatos).toHaveBeenCalledTimes(1)
})

test('somebody whose role was taken away loses the permit too, and off line is signed out', async () => {
  guardarSesion(sesionDe('ana'))
  fingirBackend(personal)
  const { control, resumen } = await abrirPagina()
  expect(localStorage.getItem(CLAVE_PERMISO)).not.toBeNull()
  fingirBackend({ ...personal, user_roles: () => [] })
  await control.confirmar()
  expect(resumen()).toMatchObject({ role: null, companyId: 'e1' })
  expect(localStorage.getItem(CLAVE_PERMISO)).toBeNull()
  terminar()

  guardarPermiso()
  fingirRed(false)
  const otra = await abrirPagina()
  expect(otra.resumen().sinConexion).toBe(true)
  fingirRed(true)
  await vi.advanceTimersByTimeAsync(0)
  expect(otra.fase()).toBe('cerrada')
})

test.each([
  ['without network', () => fingirRed(false)],
  ['when the backend refuses it', () => fingirBackend({ ...personal, logout: falloDelServidor })],
  ['when the backend does not answer', () => fingirBackend({ logout: () => new Promise(() => {}) })],
  [
    'on a phone that cannot be unlinked',
    () => {
      recordarTokenPush('este-telefono')
      guardarSesion(sesionDe('ana', -60))
      fingirBackend({ token: () => new Promise(() => {}) })
    },
  ],
])('signing out %s leaves no session on the device', async (_caso, preparar) => {
  guardarSesion(sesionDe('ana'))
  fingirBackend(personal)
  const { control, olvidarDatos, fase } = await abrirPagina()
  expect(fase()).toBe('abierta')
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  preparar()
  void control.signOut()
  await vi.advanceTimersByTimeAsync(3_000)
  expect(fase()).toBe('cerrada')
  expect(olvidarDatos).toHaveBeenCalledTimes(1)
  expect(localStorage.getItem(CLAVE_SESION)).toBeNull()
  expect(localStorage.getItem(CLAVE_PERMISO)).toBeNull()
})

test('whoever signs out does not wait for the backend to take note', async () => {
  guardarSesion(sesionDe('ana'))
  recordarTokenPush('este-telefono')
  const pedidas = fingirBackend({ ...personal, device_tokens: () => [], logout: () => new Promise(() => {}) })
  const { control, fase } = await abrirPagina()
  await control.signOut()
  expect(fase()).toBe('cerrada')
  expect(pedidas).toContain('device_tokens')
})

test('a sign-out that the network holds up does not sign out the next person', async () => {
  guardarSesion(sesionDe('ana'))
  fingirBackend(personal)
  const { control, resumen } = await abrirPagina()
  vi.spyOn(console, 'warn').mockImplementation(() => {})

  guardarSesion(sesionDe('ana', -60))
  let renovarAna = (_sesion: unknown) => {}
  fingirBackend({
    ...personal,
    token: ({ url }) =>
      url.searchParams.get('grant_type') === 'password'
        ? sesionDe('beto')
        : new Promise((listo) => (renovarAna = listo)),
  })
  void control.signOut()
  await vi.advanceTimersByTimeAsync(0)
  expect(localStorage.getItem(CLAVE_SESION)).toBeNull()
  await control.signIn('beto@demo.test', 'secreta')
  renovarAna(sesionDe('ana'))
  await vi.advanceTimersByTimeAsync(1_000)
  expect(resumen()).toMatchObject({ user: { id: 'beto' }, role: 'cajero' })
  expect(localStorage.getItem(CLAVE_SESION)).toContain('renovar-beto')
})

test.each([
  ['signing out', CLAVE_SESION],
  ['clearing the storage', null],
])('%s in another tab ends the session here too, without network', async (_caso, key) => {
  guardarSesion(sesionDe('ana'))
  guardarPermiso()
  fingirRed(false)
  const { fase } = await abrirPagina()
  expect(fase()).toBe('sinConexion')
  localStorage.clear()
  window.dispatchEvent(new StorageEvent('storage', { key }))
  expect(fase()).toBe('cerrada')
})
