// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { notarHoraServidor } from '@/core/conexion/horaServidor.ts'
import { fingirBackend, guardarSesion, sesionDe } from '@/core/pruebas/backendFingido.ts'
import { armarCobro, cobrarCuenta, vaALaCola } from '@/pos/cobro/cobrarCuenta.ts'
import type { OperacionNueva } from '@/pos/cola/dependencias.ts'
import { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import type { EstadoOperacion } from '@/pos/cola/OperacionCola.ts'
import { cancelacion, pedido } from '@/pos/cola/pruebas/operaciones.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'

const cuenta = {
  orders: [{ id: 'p' }],
  totalAmount: 300,
  clubPrevio: 0,
  offline: true,
} as unknown as CuentaAbierta
const sesion = { id: 'caja' } as SesionCaja

beforeEach(() => guardarSesion(sesionDe('ana')))
afterEach(() => {
  vi.unstubAllGlobals()
  localStorage.clear()
})

const nada = async () => {}
const colaFingida = (encolar: (...operacion: unknown[]) => Promise<unknown>) =>
  ({
    cola: { ops: [], mapa: {}, encolar: nada, soltar: nada },
    encolar,
  }) as unknown as GestorSincronizacion
const detalles = {
  method: 'efectivo',
  tips: 0,
  discountAmount: 0,
  discountType: null,
  discountReason: null,
} as const
const enLinea = { cuenta: { ...cuenta, offline: false }, sesion, clave: 'cobro-1', branchId: 'centro' }

test('a charge with loyalty balance whose answer got lost is asked for once more, under the same key', async () => {
  const claves: unknown[] = []
  fingirBackend({
    health: () => ({}),
    cobrar_cuenta: ({ cuerpo }) => {
      claves.push((cuerpo as { p_clave: string }).p_clave)
      if (claves.length === 1) throw new TypeError('Failed to fetch')
      return { cobrado: 200, metodo: 'efectivo', pagos: [], repetido: true }
    },
  })
  const conSaldo = { ...detalles, clubMonto: 100, clubAutorizacion: 'a' }
  expect(await cobrarCuenta({ ...enLinea, detalles: conSaldo, gestor: colaFingida(nada) })).toMatchObject({
    tipo: 'cobrado',
    cobrado: 200,
    repetido: true,
  })
  expect(claves).toEqual(['cobro-1', 'cobro-1'])
})

test('where the line goes before the customer is on the sale, the queue sends both once more', async () => {
  fingirBackend({
    health: () => ({}),
    cobrar_cuenta: () => ({ cobrado: 300, metodo: 'efectivo', pagos: [] }),
    caja_ligar_cliente: () => {
      throw new TypeError('Failed to fetch')
    },
  })
  const cobro = { ...enLinea, detalles: { ...detalles, clienteId: 'r' } }
  const encolar = vi.fn(async () => ({}))
  expect(await cobrarCuenta({ ...cobro, gestor: colaFingida(encolar) })).toMatchObject({
    tipo: 'cobrado',
    cliente: { tipo: 'sinRed' },
  })
  expect(encolar).toHaveBeenCalledExactlyOnceWith(
    'cobrar',
    expect.objectContaining({ cliente: expect.objectContaining({ id: 'r' }) }),
    { op_id: expect.any(String), estado: 'pendiente' },
  )
  // A device without room left may not promise that.
  const lleno = colaFingida(() => Promise.reject(new Error('QuotaExceededError')))
  expect(await cobrarCuenta({ ...cobro, gestor: lleno })).toMatchObject({ cliente: { tipo: 'noGuardado' } })
})

test.each<[EstadoOperacion, OperacionNueva, boolean]>([
  ['pendiente', pedido('p'), true],
  ['rechazado', pedido('p'), true],
  ['hecho', pedido('p'), false],
  ['pendiente', cancelacion('p', 'x'), true],
  ['rechazado', cancelacion('p', 'x'), false],
])('an account opened without network waits for what is %s of it, %o: %s', (estado, op, espera) => {
  const ops = [{ ...op, op_id: '1', estado }] as never
  expect(vaALaCola(cuenta, sesion, { ops, mapa: {} })).toBe(espera)
})

test('two windows of a till without network take the money for an account once', async () => {
  fingirBackend({})
  const cobrar = async (gestor: GestorSincronizacion) => {
    const sinRed = { ...sesion, local: true }
    const cobro = { cuenta, detalles, sesion: sinRed, clave: gestor.cola.llave, gestor, branchId: 'centro' }
    return (await cobrarCuenta(cobro as never)).tipo
  }
  const ventanas = [new GestorSincronizacion('ana', 'centro'), new GestorSincronizacion('ana', 'centro')]
  const resultados = []
  for (const ventana of ventanas) resultados.push(await cobrar(ventana))
  for (const ventana of ventanas) ventana.cerrar()
  expect(resultados).toEqual(['guardado', 'yaCobrada'])
})

test('a till whose clock is a day behind does not book its sales on yesterday', async () => {
  const hoy = Date.now() + 86_400_000
  notarHoraServidor(new Response(null, { headers: { date: new Date(hoy).toUTCString() } }))
  const { paid_at } = await armarCobro({ cuenta, detalles, sesion } as never)
  notarHoraServidor(new Response(null, { headers: { date: new Date().toUTCString() } }))
  expect(Math.abs(Date.parse(paid_at) - hoy)).toBeLessThan(5_000)
})
