import { expect, test } from 'vitest'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'
import { elegirSesion } from '@/pos/sesion/useSesionCaja.ts'

const deAlla = { id: 'alla' } as SesionCaja
const deAqui = { id: 'aqui', local: true } as SesionCaja
const apertura = (estado: OperacionCola['estado'], session_id = 'aqui') =>
  [{ tipo: 'abrir_caja', estado, payload: { session_id } }] as unknown as OperacionCola[]

test.each([
  ['the backend knows one', deAlla, deAqui, apertura('pendiente'), deAlla],
  ['the backend does not answer', undefined, deAlla, [], deAlla],
  ['the backend knows of none', null, deAlla, [], null],
  ['it waits to be told', null, deAqui, apertura('pendiente'), deAqui],
  ['its opening was refused and waits for somebody', null, deAqui, apertura('rechazado'), deAqui],
  ['its opening was discarded', null, deAqui, [], null],
  ['its opening was discarded, and nobody answers', undefined, deAqui, [], null],
  ['it was opened there and closed elsewhere', null, deAqui, apertura('hecho'), null],
])('%s', (_, leida, guardada, ops, sesion) => {
  expect(elegirSesion(leida, guardada, { ops, mapa: {} })).toBe(sesion)
})

test('a till that sells on in the session of another device keeps it when the network goes again', () => {
  const cola = { ops: apertura('hecho', 'alla'), mapa: { aqui: 'alla' } }
  expect(elegirSesion(undefined, deAqui, cola)).toBe(deAqui)
})
