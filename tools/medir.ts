import { createClient, type SupabaseClient } from '@supabase/supabase-js'
import { leerAjustes } from '../server/ajustes.ts'
import type { BaseDatos } from '../server/database/base.ts'
import { abrirServidor } from '../server/servidor.ts'
import { construirCliente } from './construir.ts'
import { medirPaginas } from './medirPaginas.ts'
import { escuchar, type Vecino, vecinosDe } from './vecinos.ts'

// Prints how fast the local server answers over a busy restaurant's data, and a phone shows its pages. It judges nothing.

const pedidosDeMedida = 50_000

const ajustes = leerAjustes({ DATOS: '.datos-medida', ...process.env, PUERTO: '0', DEMO: 'si' })
console.log(`Measuring with the data in ${ajustes.carpetaDatos} …`)
const servidor = await abrirServidor(ajustes, ({ publica }) =>
  construirCliente({
    direccion: '',
    clavePublica: publica,
    destino: ajustes.carpetaCliente,
    aparte: true,
  }),
)
await llenar(servidor.base)
await llenarLibros(servidor.base)

const direccion = `http://127.0.0.1:${servidor.puerto}`
const { cliente, sucursal } = await entrar('admin@demo.test')
const { data: pedidos } = await cliente.from('orders').select('id').limit(500)
const ids = (pedidos ?? []).map((pedido) => pedido.id as string)

imprimir(
  'Read by key, median',
  await mediana(300, (vuelta) => leerPedido(cliente, ids[vuelta % ids.length])),
  'ms',
  3,
)
imprimir(
  "The till's open accounts, median",
  await mediana(50, async () =>
    exigir(
      await cliente
        .from('orders')
        .select('*, order_items(*), restaurant_tables(table_number)')
        .eq('branch_id', sucursal.id)
        .in('status', ['pendiente', 'preparando', 'preparado'])
        .order('created_at'),
    ),
  ),
  'ms',
  15,
)
imprimir('Insert, median', await mediana(100, () => insertarCliente(cliente)), 'ms', 8)
const vista = { p_pestana: 'todos', p_grupo: 'todos' }
const pagina = { p_busca: 'ana', p_orden: 'recent', p_pagina: 1, p_por_pagina: 20 }
for (const [que, funcion, argumentos] of [
  ['A search among 30,000 customers', 'pagina_de_clientes', { ...vista, ...pagina }],
  ['How many are in each group', 'cifras_de_clientes', vista],
  ['What has changed in the closed months', 'cierres_de_sucursal', { p_branch: sucursal.id }],
] as const) {
  const tiempo = await mediana(15, async () => exigir(await cliente.rpc(funcion, argumentos)))
  imprimir(`${que}, median`, tiempo, 'ms', 150)
}
imprimir('Requests a second with 20 callers', (await veinteLlamadores(cliente)).porSegundo, '', 400)
const conInforme = await mientrasCargaUnInforme(cliente, () => veinteLlamadores(cliente))
imprimir('The same while somebody loads a report', conInforme.porSegundo, '', 300)
imprimir('Each of those reads, median', conInforme.mediana, 'ms', 50)
imprimir(
  'One caller’s read meanwhile, median',
  await mientrasCargaUnInforme(cliente, () =>
    mediana(100, (vuelta) => leerPedido(cliente, ids[vuelta % ids.length])),
  ),
  'ms',
  10,
)
imprimir(
  'From an insert to its change notice, median',
  await medirAvisos(cliente, sucursal.company_id),
  'ms',
  50,
)

console.log('How many times as long figures take as in a restaurant that has just opened:')
const nuevo = await entrar('admin@nuevo.test')
const enElNuevo = cifrasDe(nuevo.sucursal.id)
for (const [lugar, [que, funcion, argumentos]] of cifrasDe(sucursal.id).entries()) {
  const aqui = await mediana(15, async () => exigir(await cliente.rpc(funcion, argumentos)))
  const alli = await mediana(15, async () => exigir(await nuevo.cliente.rpc(funcion, enElNuevo[lugar]?.[2])))
  imprimir(que, aqui / alli, '×', 2)
}

console.log('First visits of a phone four times slower, with 1.6 Mbit/s and 150 ms:')
await escribirCartaLarga(servidor.base)
const paginas = [
  ['The staff’s sign-in', 'demo', 'pos', 1_500],
  ['A customer’s', 'demo', 'entrar', 1_500],
  ['A new customer’s', 'demo', 'registro', 1_500],
  ['The checkout, with nothing in the cart', 'demo', 'checkout', 2_000],
  ['A menu of 1,000 dishes', 'carta-larga', 'menu', 700],
] as const
const direcciones = paginas.map(([, slug, ruta]) => `http://${slug}.localhost:${servidor.puerto}/${ruta}`)
for (const [lugar, visita] of (await medirPaginas(direcciones)).entries()) {
  const [que = '', , , meta = 0] = paginas[lugar] ?? []
  imprimir(`${que}: largest paint`, visita.pintadaMs, 'ms', meta)
  imprimir('  busy, in tasks over 50 ms', visita.ocupadoMs, 'ms', 1_000)
  const { peticiones, kilos, oleadas, saltos } = visita
  console.log(
    `    ${peticiones} requests, ${kilos.toFixed(0)} KB, scripts in ${oleadas} waves, moved by ${saltos.toFixed(3)}`,
  )
}

console.log('With fifty restaurants next door:')
const vecinos = await vecinosDe(servidor)
const callar: (() => void)[] = []
// Opened a hundred at a time, since each feed asks the database for what it may hear.
for (let desde = 0; desde < vecinos.length; desde += 100) {
  const cien = vecinos.slice(desde, desde + 100)
  callar.push(...(await Promise.all(cien.map((vecino) => escuchar(direccion, vecino, 'customers')))))
}
imprimir(
  `An insert’s notice, with ${vecinos.length} who listen there`,
  await medirAvisos(cliente, sucursal.company_id),
  'ms',
  20,
)
for (const dejar of callar) dejar()
for (const [que, ataque] of ataques(vecinos)) {
  imprimir(`A till’s slow reads, against ${que}`, await peorDurante(ataque), 'ms', 100)
}
const vuelta = await volverTodos(vecinos)
imprimir(`Reads refused when ${vecinos.length} tills come back`, vuelta.rechazadas, '', 0)
imprimir('All of them are through after', vuelta.segundos, 's', 10)

await servidor.cerrar()
process.exit(0)

interface Cuenta {
  readonly cliente: SupabaseClient
  readonly sucursal: { readonly id: string; readonly company_id: string }
}

async function entrar(email: string): Promise<Cuenta> {
  const cliente = createClient(direccion, servidor.claves.publica, { auth: { persistSession: false } })
  const { error } = await cliente.auth.signInWithPassword({ email, password: servidor.claves.demo })
  if (error) throw error
  const { data: sucursales } = await cliente
    .from('branches')
    .select('id, company_id')
    .order('display_order')
    .limit(1)
  const sucursal = sucursales?.[0]
  if (!sucursal) throw new Error(`The restaurant of ${email} has no branch.`)
  return { cliente, sucursal }
}

/** What screens ask of a branch. */
function cifrasDe(sucursal: string): readonly [que: string, funcion: string, argumentos: object][] {
  const dia = (hace: number) => new Date(Date.now() - hace * 86_400_000).toISOString().slice(0, 10)
  const mes = { p_desde: dia(30), p_hasta: dia(0) }
  return [
    ['Sales of a month', 'ventas_periodo', { p_branches: [sucursal], ...mes }],
    ['Its dishes', 'ventas_detalladas', { p_branch: sucursal, ...mes }],
    ['Its customers', 'clientela_periodo', { p_branches: [sucursal], ...mes }],
    ['Its results', 'resultados_periodo', { p_branch: sucursal, ...mes }],
    ['What the club gave and took', 'club_resumen', { p_branch: sucursal, ...mes }],
    ['The kitchen’s times', 'tiempos_cocina', { p_branch: sucursal, ...mes }],
    ['Its day', 'cocina_panel', { p_branch: sucursal, p_fecha: dia(0) }],
    ['Balances of bank and cash', 'saldos_cuentas', { p_branch: sucursal }],
  ]
}

/** Copies the demo restaurant's past orders, each time a little further back, until there are enough. */
async function llenar(base: BaseDatos): Promise<void> {
  for (;;) {
    const [cuenta] = await base.consultar<{ total: number }>('select count(*)::int as total from orders')
    const faltan = pedidosDeMedida - (cuenta?.total ?? 0)
    if (faltan <= 0) return
    console.log(`Copying orders, ${faltan} to go …`)
    await base.ejecutar(`
      create temp table copias as
        select gen_random_uuid() as nuevo, id from orders where status = 'pagado' and not is_call_center limit least(${faltan}, 5000);
      insert into orders overriding user value select (jsonb_populate_record(o, jsonb_build_object(
          'id', c.nuevo, 'public_token', gen_random_uuid(), 'solicitud_key', null,
          'created_at', o.created_at - interval '45 days', 'paid_at', o.paid_at - interval '45 days'))).*
        from copias c join orders o using (id);
      insert into order_items overriding user value select (jsonb_populate_record(i, jsonb_build_object(
          'id', gen_random_uuid(), 'order_id', c.nuevo, 'created_at', i.created_at - interval '45 days'))).*
        from copias c join order_items i on i.order_id = c.id;
      insert into kitchen_crossed_items (order_item_id, branch_id, crossed_at)
        select i.id, i.branch_id, i.created_at + interval '12 minutes'
        from copias c join order_items i on i.order_id = c.nuevo;
      drop table copias;
      analyze orders, order_items, kitchen_crossed_items;`)
  }
}

/** A restaurant with a thousand dishes, which is made the first time. */
async function escribirCartaLarga(base: BaseDatos): Promise<void> {
  await base.ejecutar(`
    with nueva as (insert into companies (slug, name) values ('carta-larga', 'Carta Larga') on conflict do nothing returning id),
      sucursal as (insert into branches (company_id, name, slug) select id, 'Centro', 'centro' from nueva),
      clase as (insert into categories (company_id, name, display_order)
        select id, 'Categoría ' || i, i from nueva, generate_series(1, 20) i returning id, company_id)
    insert into products (company_id, category_id, name, description, price)
      select company_id, id, 'Platillo ' || i, 'Con salsa de la casa, cebolla, cilantro y limón', 50 + i
      from clase, generate_series(1, 50) i;`)
}

/** Gives the demo restaurant a large customer book, who have bought what was sold, and closes its months. */
async function llenarLibros(base: BaseDatos): Promise<void> {
  await base.ejecutar(`
    begin;
    set local session_replication_role = replica;
    with nuevos as (
      insert into customers (company_id, name, phone, source)
      select c.id, 'Diana ' || n, (5500000000 + n)::text, 'delivery' from companies c, generate_series(1, 30000) n
      where c.slug = 'demo' and not exists (select from customers k where k.name = 'Diana 30000')
      returning id, right(phone, 5)::int as n)
    update orders o set customer_id = k.id
      from (select id, row_number() over (order by id) % 30000 as n from orders where customer_id is null) p join nuevos k using (n)
      where o.id = p.id;
    insert into cierres_mes (company_id, branch_id, mes, datos)
      select b.company_id, b.id, mes::date, privado.datos_del_mes(b.id, mes::date)
      from branches b join companies c on c.id = b.company_id and c.slug = 'demo',
        generate_series(date_trunc('month', now()) - interval '12 months', now() - interval '2 months', '1 month') mes
      on conflict do nothing;
    commit;
    analyze customers, orders`)
}

async function leerPedido(cliente: SupabaseClient, id: string | undefined): Promise<void> {
  exigir(await cliente.from('orders').select('*').eq('id', id).single())
}

async function insertarCliente(cliente: SupabaseClient): Promise<void> {
  exigir(
    await cliente
      .from('customers')
      .insert({ name: 'Medida', phone: '5500000000', source: 'caja' })
      .select('id'),
  )
}

async function veinteLlamadores(
  cliente: SupabaseClient,
): Promise<{ readonly porSegundo: number; readonly mediana: number }> {
  const segundos = 3
  const fin = performance.now() + segundos * 1000
  const tiempos: number[] = []
  await Promise.all(
    Array.from({ length: 20 }, async (_, llamador) => {
      for (let vuelta = llamador; performance.now() < fin; vuelta++) {
        const inicio = performance.now()
        await leerPedido(cliente, ids[vuelta % ids.length])
        tiempos.push(performance.now() - inicio)
      }
    }),
  )
  return { porSegundo: tiempos.length / segundos, mediana: enMedio(tiempos) }
}

/** A month of sales with their lines, asked for again and again as long as the work lasts. */
async function mientrasCargaUnInforme<T>(cliente: SupabaseClient, trabajo: () => Promise<T>): Promise<T> {
  let sigue = true
  const informe = (async () => {
    while (sigue) {
      exigir(await cliente.from('orders').select('*, order_items(*)').eq('status', 'pagado').limit(5000))
    }
  })()
  const resultado = await trabajo()
  sigue = false
  await informe
  return resultado
}

async function medirAvisos(cliente: SupabaseClient, empresa: string): Promise<number> {
  let llego: () => void = () => {}
  await new Promise<void>((listo) => {
    cliente
      .channel('medida')
      .on(
        'postgres_changes',
        { event: 'INSERT', schema: 'public', table: 'customers', filter: `company_id=eq.${empresa}` },
        () => llego(),
      )
      .subscribe((estado) => estado === 'SUBSCRIBED' && listo())
  })
  const tiempo = await mediana(30, async () => {
    const aviso = new Promise<void>((listo) => {
      llego = listo
    })
    await insertarCliente(cliente)
    await aviso
  })
  await cliente.removeAllChannels()
  return tiempo
}

/** What one of the neighbours may send again and again to hold up everybody. */
function ataques([uno]: readonly Vecino[]): [string, () => Promise<unknown>][] {
  const pedir = (ruta: string, opciones: RequestInit = {}) =>
    fetch(`${direccion}/rest/v1/${ruta}`, {
      ...opciones,
      headers: { apikey: servidor.claves.publica, authorization: `Bearer ${uno?.token}` },
    }).then((respuesta) => respuesta.text())
  const nombres = Object.fromEntries(Array.from({ length: 150_000 }, (_, cual) => [`n${cual}`, 0]))
  const body = Buffer.from(JSON.stringify(nombres))
  const patrones = Array.from({ length: 39 }, (_, cual) => `name.like.*e${'_'.repeat(300)}${cual}*`)
  return [
    ['many names', () => pedir('customers', { method: 'POST', body })],
    ['long patterns', () => pedir(`products?or=(${patrones})`)],
    ['wide reads', () => pedir('products?select=*,categories(*)')],
  ]
}

/** The time in ms that one read in twenty exceeds during an attack. */
async function peorDurante(ataque: () => Promise<unknown>): Promise<number> {
  let sigue = true
  const atacantes = Array.from({ length: 10 }, async () => {
    while (sigue) await ataque()
  })
  const tiempos: number[] = []
  for (let vez = 0; vez < 60; vez++) {
    const inicio = performance.now()
    await leerPedido(cliente, ids[vez % ids.length])
    tiempos.push(performance.now() - inicio)
  }
  sigue = false
  await Promise.all(atacantes)
  return tiempos.toSorted((uno, otro) => uno - otro)[Math.floor(tiempos.length * 0.95)] ?? Number.NaN
}

/** Each till reads fourteen lists, six at a time as browsers do. */
async function volverTodos(tiendas: readonly Vecino[]) {
  const listas = ['branches', 'categories', 'products', 'orders', 'promotions', 'work_areas', 'customers']
  const inicio = performance.now()
  let rechazadas = 0
  await Promise.all(
    tiendas.map(async ({ token }) => {
      const pendientes = [...listas, ...listas]
      const leer = async () => {
        for (let lista = pendientes.pop(); lista; lista = pendientes.pop()) {
          const pedir = () =>
            fetch(`${direccion}/rest/v1/${lista}?select=id&limit=50`, {
              headers: { apikey: servidor.claves.publica, authorization: `Bearer ${token}` },
            })
          // As browsers do where the connection was closed for having nothing to say.
          const respuesta = await pedir().catch(pedir)
          await respuesta.text()
          if (!respuesta.ok) rechazadas++
        }
      }
      await Promise.all(Array.from({ length: 6 }, leer))
    }),
  )
  return { rechazadas, segundos: (performance.now() - inicio) / 1000 }
}

async function mediana(vueltas: number, trabajo: (vuelta: number) => Promise<unknown>): Promise<number> {
  await trabajo(0)
  const tiempos: number[] = []
  for (let vuelta = 0; vuelta < vueltas; vuelta++) {
    const inicio = performance.now()
    await trabajo(vuelta)
    tiempos.push(performance.now() - inicio)
  }
  return enMedio(tiempos)
}

function enMedio(tiempos: readonly number[]): number {
  return tiempos.toSorted((uno, otro) => uno - otro)[Math.floor(tiempos.length / 2)] ?? Number.NaN
}

function exigir({ error }: { error: { message: string } | null }): void {
  if (error) throw new Error(error.message)
}

function imprimir(que: string, valor: number, unidad: string, meta: number): void {
  const cifra = valor.toFixed(valor < 100 ? 1 : 0)
  console.log(`  ${que.padEnd(46)} ${cifra.padStart(6)} ${unidad.padEnd(2)}   aim: ${meta}`)
}
