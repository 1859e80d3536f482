/*
 * Checks that the tills of a restaurant put each kitchen order on paper once and on the right
 * printer, with the network up, down, or failing halfway. abrirConComandera sets up the areas,
 * products and printers, abrirCaja opens a till with a pretended print bridge, and mandarRonda
 * orders as a waiter would. Everything printed lands in the papel array that a test hands to its
 * tills, and the tests judge by its length, order and text. A round of mandarRonda has dishes of
 * two areas and so adds two papers.
 */
import { type Browser, expect, type Page, test } from '@playwright/test'
import { abrirRestaurante } from './apoyo/restaurante.ts'

test.use({ serviceWorkers: 'allow' })

interface Impresion {
  readonly destino: string
  /** What is read on the paper, without the printer's commands. */
  readonly texto: string
}

type Restaurante = Awaited<ReturnType<typeof abrirConComandera>>

/**
 * These must agree with the hosts and the port that abrirConComandera stores, since a destination
 * is compared as a whole string. GENERAL is the branch's own printer and belongs to no area.
 */
const COCINA = 'red:10.0.0.1:9100'
const BARRA = 'red:10.0.0.2:9100'
const GENERAL = 'red:10.0.0.9:9100'

/** A restaurant whose kitchen works with paper: tacos and water, each with an area and printer of its own. */
async function abrirConComandera() {
  const restaurante = await abrirRestaurante()
  const { backend, empresa, sucursal, contratar } = restaurante
  // The const assertion keeps impresora_tipo as the literal 'red' instead of any string.
  const red = { impresora_tipo: 'red', impresora_puerto: 9100, impresora_ancho_mm: 80 } as const
  const { data: areas } = await backend
    .from('work_areas')
    .insert([
      { branch_id: sucursal, name: 'Cocina', pin_code: '1111', ...red, impresora_host: '10.0.0.1' },
      { branch_id: sucursal, name: 'Barra', pin_code: '2222', ...red, impresora_host: '10.0.0.2' },
    ])
    .select('id, name')
    .throwOnError()
  const areaDe = (nombre: string) => areas.find(({ name }) => name === nombre)?.id ?? null
  const { data: categoria } = await backend
    .from('categories')
    .insert({ company_id: empresa, name: 'Todo' })
    .select('id')
    .single()
    .throwOnError()
  const comun = { company_id: empresa, category_id: categoria.id, price: 30 }
  const { data: productos } = await backend
    .from('products')
    .insert([
      { ...comun, name: 'Taco', work_area_id: areaDe('Cocina') },
      { ...comun, name: 'Agua', work_area_id: areaDe('Barra') },
    ])
    .select('id, name')
    .throwOnError()
  const { data: mesa } = await backend
    .from('restaurant_tables')
    .insert({ branch_id: sucursal, table_number: 5 })
    .select('id')
    .single()
    .throwOnError()
  // The branch's printer is saved through the procedure, signed in as an administrator, and not
  // written into a table as the areas are.
  const admin = await restaurante.comoPersona((await contratar('admin', 'Ana López')).correo)
  await admin
    .rpc('guardar_comandera', {
      p_branch: sucursal,
      p_usa: true,
      p_ancho_mm: 80,
      p_tipo: 'red',
      p_host: '10.0.0.9',
      p_puerto: 9100,
    })
    .throwOnError()
  return { ...restaurante, productos, mesa: mesa.id }
}

/** A till in the cash-register app's window, whose printers write down what they get. */
async function abrirCaja(browser: Browser, restaurante: Restaurante, papel: Impresion[]): Promise<Page> {
  const { backend, sucursal, sitio, contratar, entrar } = restaurante
  // Each till gets a cashier of its own with an open session, so two of them can run side by side.
  const cajero = await contratar('cajero', 'Luz Peña')
  await backend
    .from('cash_register_sessions')
    .insert({ user_id: cajero.id, branch_id: sucursal, opening_balance: 500 })
    .throwOnError()
  const contexto = await browser.newContext()
  // The bridge from the page to Node carries plain data, which is why the bytes arrive as an array
  // of numbers. In latin1 every byte becomes one character, so nothing gets lost in decoding.
  await contexto.exposeFunction('alPapel', (destino: string, datos: number[]) => {
    papel.push({ destino, texto: Buffer.from(datos).toString('latin1') })
  })
  // Runs before the page's own scripts, so the app finds the print bridge from its first moment.
  // The list of installed printers is empty because the destinations here are network addresses.
  await contexto.addInitScript(`window.tavrixCaja = {
    esCaja: true,
    certificadoQz: async () => '',
    firmarQz: async () => '',
    impresoras: async () => [],
    imprimir: (destino, datos) => alPapel(destino, [...datos]),
  }`)
  const page = await contexto.newPage()
  // The clock has to be installed before the page loads; otherwise timers started by the app could
  // not be moved forward later.
  await page.clock.install()
  await entrar(page, cajero.correo)
  await page.goto(`${sitio}/pos/caja`)
  await expect(page.getByRole('button', { name: 'Comandera: lista' })).toBeVisible()
  // On a busy machine the menu comes later, and without network not at all.
  await expect(page.getByRole('button', { name: /^Taco/ })).toBeVisible()
  return page
}

/** Sends two tacos and a water to table 5, as waiters do from their phones. */
async function mandarRonda(
  { comoPersona, contratar, sucursal, mesa, productos }: Restaurante,
  sinInternet: object = {},
): Promise<void> {
  // Hires a new waiter on each call and sends a fresh key, so two calls are two rounds and not one
  // sent twice. The extra fields are spread last, which lets a caller replace the note or add the
  // offline ones.
  const mesero = await comoPersona((await contratar('mesero', 'Leo Gil')).correo)
  await mesero
    .rpc('crear_pedido_local', {
      p_branch_id: sucursal,
      p_tipo: 'mesa',
      p_table_id: mesa,
      p_clave: crypto.randomUUID(),
      p_notas: 'Alergia a cacahuate',
      p_items: productos.map(({ id, name }) => ({ product_id: id, quantity: name === 'Taco' ? 2 : 1 })),
      ...sinInternet,
    })
    .throwOnError()
}

test('of two tills, one prints each part of a round, on the printer of its area', async ({ browser }) => {
  const restaurante = await abrirConComandera()
  const papel: Impresion[] = []
  // Both tills write to the same array, so a part printed by each of them would show as an extra
  // paper.
  await Promise.all([1, 2].map(() => abrirCaja(browser, restaurante, papel)))
  await mandarRonda(restaurante)
  await expect.poll(() => papel.length).toBe(2)
  // An allergy is the guests': it stands on what they order next, too.
  await mandarRonda(restaurante, { p_notas: null })
  await expect.poll(() => papel.length).toBe(4)
  // From a phone that had no network until now, and has no printer.
  const haceRato = new Date(Date.now() - 20 * 60_000).toISOString()
  // Created 20 minutes ago, as 20 times 60,000 milliseconds. Its age must not keep it from being
  // printed.
  await mandarRonda(restaurante, { p_offline: true, p_creado_en: haceRato })
  await expect.poll(() => papel.length).toBe(6)
  for (const { destino, texto } of papel) {
    const deCocina = destino === COCINA
    // Whatever is not for the kitchen must be for the bar; a paper on the general printer fails
    // here.
    expect(destino).toBe(deCocina ? COCINA : BARRA)
    // Checked on all six papers, so the note must also stand on the two of the round sent without
    // one. Two tacos read 2 piezas and one water 1 pieza.
    for (const parte of [
      'MESA 5',
      'Alergia a cacahuate',
      ...(deCocina ? [' COCINA ', '2 piezas'] : [' BARRA ', '1 pieza']),
    ]) {
      expect(texto).toContain(parte)
    }
  }
})

test('what is sold without network is on paper at once, and is not printed again when it arrives', async ({
  browser,
}) => {
  const restaurante = await abrirConComandera()
  const papel: Impresion[] = []
  const page = await abrirCaja(browser, restaurante, papel)
  await page.context().setOffline(true)
  // By then the till has asked for the kitchen's printers anew, in vain.
  await page.clock.fastForward('06:00')
  await page.getByRole('button', { name: 'Llevar' }).click()
  await page.getByRole('button', { name: /^Taco/ }).click()
  await page.getByRole('button', { name: 'Nota', exact: true }).click()
  await page.getByRole('textbox', { name: 'Notas del Ticket' }).fill('Sin sal en nada')
  await page.getByRole('button', { name: 'Guardar' }).click()
  await page.getByRole('button', { name: /^Enviar a cocina/ }).click()
  // A taco has a printer of its own, but without network the till puts the whole ticket on the
  // general one.
  await expect.poll(() => papel.map(({ destino }) => destino)).toEqual([GENERAL])
  for (const parte of [
    '*** SIN INTERNET ***',
    'Sin sal en nada',
    '1x Taco',
    'SIN INTERNET - folio provisional',
  ]) {
    expect(papel[0]?.texto).toContain(parte)
  }

  await page.context().setOffline(false)
  // Waits for the sale to reach the server, where it must be one order and not several.
  await expect(async () => {
    const { data } = await restaurante.backend
      .from('orders')
      .select('id')
      .eq('branch_id', restaurante.sucursal)
    expect(data).toHaveLength(1)
  }).toPass()
  // A later round comes out after all that the station still had to print.
  await mandarRonda(restaurante)
  await expect.poll(() => papel.length).toBe(3)
  expect(papel.slice(1).every(({ texto }) => texto.includes('MESA 5'))).toBe(true)
})

test('an order is on paper once when only the answer to it gets lost', async ({ browser }) => {
  const restaurante = await abrirConComandera()
  const papel: Impresion[] = []
  const page = await abrirCaja(browser, restaurante, papel)
  await page.route(
    /crear_pedido_local/,
    async (ruta) => {
      // Only browsers know the restaurants' own addresses.
      await ruta.fetch({
        url: ruta
          .request()
          .url()
          .replace(/[\w-]+\.localhost/, '127.0.0.1'),
      })
      await ruta.abort()
    },
    { times: 1 },
  )
  await page.getByRole('button', { name: 'Llevar' }).click()
  await page.getByRole('button', { name: /^Taco/ }).click()
  await page.getByRole('button', { name: /^Enviar a cocina/ }).click()
  await expect.poll(() => papel.length).toBe(1)
  // Sent from outside the page, so the route does not touch it. As above, its two papers show that
  // nothing else was waiting to be printed.
  await mandarRonda(restaurante)
  await expect.poll(() => papel.length).toBe(3)
  // The order came out on its area's printer; a paper on the general one would mean that the till
  // had taken it for a sale without network.
  expect(papel.filter(({ destino }) => destino === GENERAL)).toEqual([])
})
