/*
 * Gives the end-to-end tests a restaurant that is ready to sell and the movements of a cashier at
 * its till. The menu and the table are inserted straight through the backend, while people sign in
 * on a page and come out with the object of enLaCaja. What other staff do runs through a client of
 * their own, obtained for a newly hired person. The returned helpers are tied to the one branch
 * that abrirConMenu opened, so tests with separate restaurants do not mix.
 */
import { randomUUID } from 'node:crypto'
import { expect, type Page } from '@playwright/test'
import type { Rol } from '../../web/core/sesion/Rol.ts'
import { esperarCopia } from './esperarCopia.ts'
import { abrirRestaurante } from './restaurante.ts'

/** The PIN with which a manager allows what a cashier may not decide. */
export const PIN = '258036'

/** A restaurant that can sell: these dishes at these prices, and table 5. */
export async function abrirConMenu(menu: Readonly<Record<string, number>>) {
  const restaurante = await abrirRestaurante()
  const { backend, empresa: company_id, sucursal: branch_id, contratar, comoPersona } = restaurante
  const { data: categoria } = await backend
    .from('categories')
    .insert({ company_id, name: 'Platillos' })
    .select('id')
    .single()
    .throwOnError()
  const category_id = categoria.id
  await backend
    .from('products')
    .insert(Object.entries(menu).map(([name, price]) => ({ company_id, category_id, name, price })))
    .throwOnError()
  await backend.from('restaurant_tables').insert({ branch_id, table_number: 5 }).throwOnError()

  /** Somebody in this role comes to the till. */
  async function atender(page: Page, rol: Rol, sitio = restaurante.sitio) {
    const { correo } = await contratar(rol, 'Caro Ruiz')
    // The wait begins before the sign-in, because the answer may arrive while that is still
    // running; begun afterwards, it could miss it and time out.
    const registrada = page.waitForResponse(/registrar_dispositivo_pos/)
    await restaurante.entrar(page, correo, sitio)
    // A cashier is expected to land at the till unaided; every other role is taken there.
    if (rol !== 'cajero') await page.goto(`${sitio}/pos/caja`)
    await registrada
    // The first dish on the screen shows that the menu has loaded, so the caller can order at
    // once.
    await expect(page.getByText(Object.keys(menu)[0] ?? '', { exact: true })).toBeVisible()
    return enLaCaja(page)
  }

  /** The same on a till that can do without network from then on. */
  async function atenderConCopia(...quien: Parameters<typeof atender>) {
    // Takes whatever atender takes, and the first of it is the page whose copy is awaited.
    const caja = await atender(...quien)
    await esperarCopia(quien[0])
    return caja
  }

  async function fijarPin(): Promise<void> {
    // Hires an admin just for this, so the PIN is set with that role's own rights.
    const admin = await comoPersona((await contratar('admin', 'Ana López')).correo)
    await admin.rpc('set_pin_cancelacion', { p_branch: branch_id, p_pin: PIN }).throwOnError()
  }

  /** Another terminal sends one of the only dish to table 5, to take away, or as a further round of this order. */
  async function pedirEnOtroEquipo(
    p_tipo: 'mesa' | 'para_llevar',
    p_descuento = 0,
    p_order_id?: string,
  ): Promise<void> {
    const encargado = await comoPersona((await contratar('encargado', 'Ana López')).correo)
    // single() fails unless there is exactly one row, so this helper works only while the manager
    // sees one table and one dish. A menu of two dishes makes it throw.
    const { data: mesa } = await encargado.from('restaurant_tables').select('id').single().throwOnError()
    const { data: platillo } = await encargado.from('products').select('id').single().throwOnError()
    // Spreading false adds nothing: the table is sent only for "mesa", and an order id only when
    // one was given. The discount is a fixed amount, 0 by default.
    await encargado
      .rpc('crear_pedido_local', {
        p_branch_id: branch_id,
        p_tipo,
        ...(p_tipo === 'mesa' && { p_table_id: mesa.id }),
        p_items: [{ product_id: platillo.id, quantity: 1 }],
        p_clave: randomUUID(),
        p_descuento,
        p_descuento_tipo: 'fixed',
        ...(p_order_id && { p_order_id }),
      })
      .throwOnError()
  }

  /** What the backend holds of the orders. */
  async function ventas() {
    // No order is asked for, so a test with several sales should not count on their sequence.
    const consulta = backend.from('orders').select('status, total').eq('branch_id', branch_id)
    return (await consulta.throwOnError()).data
  }

  return {
    ...restaurante,
    categoria: category_id,
    atender,
    atenderConCopia,
    fijarPin,
    pedirEnOtroEquipo,
    ventas,
  }
}

/** What cashiers do all evening. */
export function enLaCaja(page: Page) {
  // A plain string matches any part of the name, whatever its case: "2" would find "12" too. Where
  // that is ambiguous, pass an anchored pattern.
  const boton = (nombre: string | RegExp) => page.getByRole('button', { name: nombre })
  // Without a name it matches any open dialog.
  const dialogo = (nombre?: string | RegExp) => page.getByRole('dialog', { name: nombre })
  const zona = (nombre: string) => page.getByRole('region', { name: nombre })

  return {
    boton,
    dialogo,
    ticket: zona('Ticket'),
    aviso: (texto: string | RegExp) => page.getByRole('listitem').filter({ hasText: texto }),
    todoSubido: page.getByTitle('Todo sincronizado'),

    // Expects the opening dialog to be on the screen. It returns only when the withdrawal button
    // is there, the sign that the till is open.
    async abrir(fondo: number): Promise<void> {
      await page.getByLabel('Fondo Inicial').fill(String(fondo))
      await dialogo('Apertura de Caja').getByRole('button', { name: 'Abrir Caja' }).click()
      await expect(boton('Retiro')).toBeVisible()
    },

    async pedirParaLlevar(platillo: string): Promise<void> {
      await zona('Ticket').getByRole('button', { name: 'Llevar' }).click()
      await zona('Menú').getByRole('button', { name: platillo }).click()
    },

    /** Begins to charge the account that is shown with these words. */
    async abrirCuenta(nombre: RegExp): Promise<void> {
      await zona('Cuentas abiertas').getByRole('button', { name: nombre }).click()
    },

    // An account must already be open for charging. It does not wait for the sale to end, so the
    // caller checks the notice.
    async cobrarEnEfectivo(recibido: number): Promise<void> {
      await boton('Efectivo').click()
      await page.getByLabel('Monto Recibido').fill(String(recibido))
      await boton('Finalizar Venta').click()
    },

    // The statement about staff meals and gifts is made before the till is closed.
    async cerrar(contado: number): Promise<void> {
      await boton('Caja Abierta').click()
      await page.getByLabel('Efectivo Contado').fill(String(contado))
      await boton('Hoy nadie del equipo comió ni se regaló nada').click()
      await boton('Cerrar Caja').click()
    },

    // Ends with the click: whether the withdrawal was accepted is for the caller to check.
    async retirar(monto: number, motivo: string): Promise<void> {
      await boton('Retiro').click()
      await page.getByLabel('Monto a retirar').fill(String(monto))
      await page.getByLabel('Motivo del retiro').fill(motivo)
      await boton('Confirmar Retiro').click()
    },
  }
}
