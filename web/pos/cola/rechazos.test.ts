/*
 * Provokes refusals in a test restaurant and expects each to arrive with the code P0001 and the
 * hint that its case names. The cases share one restaurant and a drawer opened before them, and
 * what they leave behind, such as paid orders and wrong PIN attempts, stays for those that follow.
 * Where a case needs an order in some state, helpers bring it there first, and then one more call
 * has to fail.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { PistaDeRechazo } from '@/pos/cola/pistaDeRechazo.ts'

// The till acts on how it is refused. Reworded in the backend alone, a refusal would send a charge to the wrong drawer.

/** As much of the test restaurant as is used here; its own types belong to another program. */
interface Taqueria {
  readonly servidor: {
    readonly base: {
      ejecutar(guion: string): Promise<void>
      consultar(sql: string, valores: unknown[]): Promise<{ id: string }[]>
    }
  }
  llamar<T>(quien: 'cajero' | 'otroCajero' | 'vecino', funcion: string, argumentos: object): Promise<T>
  abrirCaja(quien: 'cajero' | 'otroCajero'): Promise<string>
  cerrar(): Promise<void>
}
const { abrirTaqueria, casa } = await vi.importActual<{
  abrirTaqueria(): Promise<Taqueria>
  casa: Readonly<Record<'centro' | 'taco', string>>
}>('../../../supabase/pruebas/taqueria.ts')

let taqueria: Taqueria
/**
 * Filled by beforeAll, after the table of cases is built, so cases must read it inside their
 * functions; read earlier, it would not name the drawer yet.
 */
let caja = ''
beforeAll(async () => {
  taqueria = await abrirTaqueria()
  caja = await taqueria.abrirCaja('cajero')
})
afterAll(() => taqueria.cerrar())

const cajero = <T>(funcion: string, argumentos: object) => taqueria.llamar<T>('cajero', funcion, argumentos)

/**
 * Spread last, mas replaces or adds arguments: with p_order_id the same call becomes a round for
 * an existing order, which two cases below use.
 */
async function pedir(mas: object = {}): Promise<string> {
  const { order_id } = await cajero<{ order_id: string }>('crear_pedido_local', {
    p_branch_id: casa.centro,
    p_tipo: 'para_llevar',
    p_items: [{ product_id: casa.taco, quantity: 1 }],
    p_clave: nuevoUuid(),
    ...mas,
  })
  return order_id
}
/**
 * The payment stays at 100 however many orders are given. It settles a single order, as pagado()
 * needs, while two orders for the same 100 must be refused with cuenta_cambiada.
 */
const cobrar = (p_order_ids: string[], mas: object = {}) =>
  cajero('cobrar_cuenta', {
    p_order_ids,
    p_pagos: [{ metodo: 'efectivo', monto: 100 }],
    p_session_id: caja,
    p_clave: nuevoUuid(),
    ...mas,
  })
const cancelar = (p_order_id: string) => cajero('cancelar_pedido', { p_order_id, p_motivo: 'Se fue' })

async function pagado(): Promise<string> {
  const pedido = await pedir()
  await cobrar([pedido])
  return pedido
}
async function cancelado(): Promise<string> {
  const pedido = await pedir()
  await cancelar(pedido)
  return pedido
}

const casos = [
  ['an account charged before', 'cuenta_cobrada', async () => cobrar([await pagado()])],
  ['one that grew', 'cuenta_cambiada', async () => cobrar([await pedir(), await pedir()])],
  ['one charged in part', 'cuenta_cambiada', async () => cobrar([await pagado(), await pedir()])],
  ['one with a cancelled order', 'cuenta_cambiada', async () => cobrar([await cancelado()])],
  ['one whose order is gone', 'cuenta_cambiada', () => cobrar([nuevoUuid()])],
  ['a large discount', 'pide_encargado', () => pedir({ p_descuento: 50, p_descuento_tipo: 'percentage' })],
  [
    'a branch without a PIN',
    'sin_pin',
    () =>
      taqueria.llamar('vecino', 'check_void_pin', {
        p_pin: '1',
        p_branch: casa.centro.replace(/11$/, '12'),
      }),
  ],
  [
    'the sixth wrong PIN',
    'muchos_intentos',
    async () => {
      // A rejected call ends the loop, so the case passes only if wrong PINs before the limit come
      // back as ordinary answers.
      for (let vez = 0; vez < 6; vez++)
        await cajero('check_void_pin', { p_pin: '000000', p_branch: casa.centro })
    },
  ],
  [
    'a closing declared twice',
    'cierre_declarado',
    async () => {
      // The first declaration must go through. Later cases still charge on this drawer, so
      // declaring must not close it to charges.
      for (let vez = 0; vez < 2; vez++) {
        await cajero('declarar_cierre', { p_branch: casa.centro, p_session: caja, p_hubo: false })
      }
    },
  ],
  ['a round for a paid order', 'pedido_cerrado', async () => pedir({ p_order_id: await pagado() })],
  ['a round for a cancelled order', 'pedido_cerrado', async () => pedir({ p_order_id: await cancelado() })],
  [
    'a charge without a drawer',
    'caja_cerrada',
    async () => cobrar([await pedir()], { p_session_id: nuevoUuid() }),
  ],
  [
    'a charge for a drawer that was counted',
    'caja_cerrada',
    async () => {
      // Opened by the other cashier and closed straight in the database, so that the drawer the
      // other cases charge on stays open.
      const contada = await taqueria.abrirCaja('otroCajero')
      await taqueria.servidor.base.ejecutar(
        `update cash_register_sessions set status = 'closed', actual_cash = 500 where id = '${contada}'`,
      )
      await taqueria.llamar('otroCajero', 'cobrar_cuenta', {
        p_order_ids: [await pedir()],
        p_pagos: [{ metodo: 'efectivo', monto: 100 }],
        p_session_id: contada,
        p_clave: nuevoUuid(),
      })
    },
  ],
  [
    'a second drawer',
    'caja_abierta',
    () =>
      cajero('abrir_caja', {
        p_session_id: nuevoUuid(),
        p_branch: casa.centro,
        p_fondo: 500,
        p_opened_at: new Date().toISOString(),
      }),
  ],
  [
    'a void with a wrong PIN',
    'pin_equivocado',
    async () => {
      const [linea] = await taqueria.servidor.base.consultar(
        'select id from order_items where order_id = $1',
        [await pedir()],
      )
      // Sent by the other cashier, since the wrong PINs of an earlier case could have this one
      // answered with muchos_intentos.
      const anulacion = { p_item_id: linea?.id, p_pin: '1', p_reason: 'No', p_cantidad: 1 }
      await taqueria.llamar('otroCajero', 'void_order_item', anulacion)
    },
  ],
] as const satisfies readonly [string, PistaDeRechazo, () => Promise<unknown>][]
// A hint that nobody asks the backend for does not compile.
const sinProbar = {}
// With a case for every hint, Exclude leaves never and the record asks for no keys, which {}
// meets. A hint without a case becomes a required key that {} lacks.
sinProbar satisfies Record<Exclude<PistaDeRechazo, (typeof casos)[number][1]>, never>

test.each(casos)('%s is refused with a hint, %s', async (_caso, hint, intentar) => {
  await expect(intentar()).rejects.toMatchObject({ code: 'P0001', hint })
})
