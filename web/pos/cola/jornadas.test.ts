import { createClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import { almacenLocal } from '@/core/local/almacenLocal.ts'
import type { BackendReal } from '@/core/pruebas/backendReal.ts'
import { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import { type Cuaderno, Jornada, type Local } from '@/pos/cola/pruebas/Jornada.ts'
import { navegador, porSuLinea } from '@/pos/cola/pruebas/Pagina.ts'

// Whole days at a till whose line fails in every way, against the real backend. Whatever happens, it must hold in the
// end what the cashiers did, once and to the cent.
//
// JORNADAS sets how many days are lived, SEMILLA the first of them: one that fails prints its own. Without them they are
// the same each time, so that nobody's work waits for a fault that it has not brought.

const JORNADAS = Number(import.meta.env.JORNADAS ?? 200)
const SEMILLA = Number(import.meta.env.SEMILLA ?? 1)
const A_LA_VEZ = 16

vi.mock('@/core/conexion/conexion.ts', () => import('@/pos/cola/pruebas/conexionDePagina.ts'))
// These tills have no screen.
vi.mock('@/ui/avisos.tsx', () => ({ avisar: { exito() {}, error() {}, alerta() {}, nota() {} } }))
vi.mock('@/pos/cocina/pedidosTerminadosEnCocina.ts', () => ({ pedidosTerminadosEnCocina: async () => null }))

const id = (grupo: number, n = 0) => `00000000-0000-4000-${8000 + grupo}-${String(n).padStart(12, '0')}`
const MENU = [
  { id: id(1, 1), name: 'Taco', price: 33.33 },
  { id: id(1, 2), name: 'Torta', price: 89.9 },
  { id: id(1, 3), name: 'Agua', price: 25 },
]
const PIN = '482913'
const ENVIO = 35

let servidor: BackendReal
let userId = ''
let sucursales = 0

const { abrirServidorDePrueba } = await vi.importActual<{
  abrirServidorDePrueba(carpetaSupabase: string): Promise<BackendReal>
}>('../../../server/pruebas/servidor.ts')

const { isDeepStrictEqual } = await vi.importActual<{
  isDeepStrictEqual(uno: unknown, otro: unknown): boolean
}>('node:util')

beforeAll(async () => {
  servidor = await abrirServidorDePrueba('supabase')
  const cuenta = { email: 'ana@prueba.test', password: 'una-clave-larga' }
  const { auth } = createClient(servidor.url, servidor.claves.servicio, { auth: { persistSession: false } })
  const { data } = await auth.admin.createUser({ ...cuenta, email_confirm: true })
  userId = data.user?.id ?? ''
  await servidor.base.ejecutar(`
    insert into companies (id, slug, name) values ('${id(0)}', 'una', 'Una');
    insert into profiles (user_id, company_id) values ('${userId}', '${id(0)}');
    insert into user_roles values ('${userId}', '${id(0)}', 'cajero');
    insert into categories (id, company_id, name) values ('${id(2)}', '${id(0)}', 'Todo');
    ${MENU.map(
      (platillo) => `insert into products (id, company_id, category_id, name, price)
        values ('${platillo.id}', '${id(0)}', '${id(2)}', '${platillo.name}', ${platillo.price});`,
    ).join('')}`)
  const red = fetch
  vi.stubGlobal(
    'fetch',
    porSuLinea((destino, opciones) => {
      const { pathname, search } = new URL(String(destino))
      const headers = new Headers(opciones?.headers)
      headers.set('apikey', servidor.claves.publica)
      return red(`${servidor.url}${pathname}${search}`, { ...opciones, headers })
    }),
  )
  vi.stubGlobal('navigator', navegador)
  vi.stubGlobal('localStorage', { getItem: leer, setItem: guardar, removeItem: quitar })
  // The days say themselves when a till sends its queue.
  vi.spyOn(GestorSincronizacion.prototype, 'programar').mockReturnValue()

  await almacenLocal().set('menu:sin-empresa', { productos: MENU, proteinas: [], promociones: [] })
  expect(await clienteBackend.auth.signInWithPassword(cuenta)).toMatchObject({ error: null })
})
afterAll(() => servidor.cerrar())

test(`${JORNADAS} days at tills with a bad line, from seed ${SEMILLA}`, { timeout: 0 }, async () => {
  const fallas: string[] = []
  let siguiente = SEMILLA
  const atender = async () => {
    while (siguiente < SEMILLA + JORNADAS && fallas.length < 5) {
      const falla = await vivir(siguiente++)
      if (falla) fallas.push(falla)
    }
  }
  await Promise.all(Array.from({ length: A_LA_VEZ }, atender))
  expect(fallas.join('\n\n')).toBe('')
})

/** Nothing, or what went wrong and on which day. */
async function vivir(semilla: number): Promise<string | null> {
  const azar = sorteo(semilla)
  const local = await abrirSucursal()
  const jornada = new Jornada(local, azar)
  try {
    await jornada.vivir(4 + Math.floor(azar() * 8))
    const guardado = await leerCuaderno(local)
    if (isDeepStrictEqual(guardado, jornada.cuaderno)) return null
    throw new Error(
      `the backend holds ${JSON.stringify(guardado)}\nin place of ${JSON.stringify(jornada.cuaderno)}`,
    )
  } catch (causa) {
    return [`SEMILLA=${semilla} JORNADAS=1`, ...jornada.bitacora, palabrasDelError(causa, '')].join('\n')
  } finally {
    await servidor.base.consultar('delete from user_branches where branch_id = $1', [local.branchId])
  }
}

async function abrirSucursal(): Promise<Local> {
  const branchId = id(10, ++sucursales)
  const mesas = [1, 2].map((numero) => ({ id: id(10 + numero, sucursales), numero }))
  await servidor.base.ejecutar(`
    insert into branches (id, company_id, name, slug) values ('${branchId}', '${id(0)}', 'S', 's${sucursales}');
    insert into user_branches values ('${userId}', '${branchId}');
    update privado.business_settings set delivery_fee = ${ENVIO} where branch_id = '${branchId}';
    insert into privado.pines_cancelacion values ('${branchId}', extensions.crypt('${PIN}', extensions.gen_salt('bf', 4)));
    insert into restaurant_tables (id, branch_id, table_number) values
      ${mesas.map((mesa) => `('${mesa.id}', '${branchId}', ${mesa.numero})`).join()};`)
  await almacenLocal().set(`dispositivo:${branchId}`, { codigo: 'C1' })
  await almacenLocal().set(`sucursal:${branchId}`, { delivery_fee: ENVIO })
  const olvidarIntentos = () =>
    servidor.base.consultar('delete from privado.intentos where clave like $1', [`%${branchId}%`])
  return { userId, branchId, mesas, menu: MENU, envio: ENVIO, pin: PIN, vencerSesion, olvidarIntentos }
}

/** What the backend makes of the day. Whatever it holds twice comes out doubled. */
async function leerCuaderno({ branchId }: Local): Promise<Cuaderno> {
  const [fila] = await servidor.base.consultar<{ cuaderno: string }>(
    `with suyos as (select * from orders where branch_id = $1)
    select json_build_object(
      'fondo', (select sum(opening_balance) from cash_register_sessions where branch_id = $1),
      'ventas', (select coalesce(json_object_agg(notes, venta), '{}') from (
        select notes, json_build_object(
          'estado', string_agg(case status when 'pagado' then 'pagada' when 'cancelado' then 'cancelada' else 'abierta' end, ' y '),
          'platillos', (select coalesce(json_object_agg(product_name, cuantos), '{}') from (
            select product_name, sum(quantity) as cuantos from order_items where order_id = any (array_agg(o.id))
            group by product_name) p),
          'anulados', (select coalesce(sum(quantity), 0) from voided_order_items where order_id = any (array_agg(o.id))),
          'envio', sum(delivery_fee) filter
            (where order_type <> 'delivery' or customer_address = 'Calle 5 · Portón verde'),
          'total', sum(total), 'descuento', sum(discount_amount)) as venta
        from suyos o group by notes) v),
      'cobrado', (select coalesce(json_object_agg(metodo, monto), '{}') from (
        select metodo, sum(monto) as monto from order_payments where order_id in (select id from suyos)
        group by metodo) p),
      'retiros', (select coalesce(json_object_agg(reason, monto), '{}') from (
        select reason, sum(amount) as monto from cash_withdrawals where branch_id = $1 group by reason) r)
    )::text as cuaderno`,
    [branchId],
  )
  return JSON.parse(fila?.cuaderno ?? '')
}

function vencerSesion(): void {
  for (const [clave, texto] of guardado) {
    if (texto.includes('expires_at')) guardar(clave, JSON.stringify({ ...JSON.parse(texto), expires_at: 1 }))
  }
}

/** The same numbers from 0 to 1 for the same seed. */
function sorteo(semilla: number): () => number {
  let estado = semilla
  return () => {
    estado = (estado + 0x6d2b79f5) | 0
    let n = Math.imul(estado ^ (estado >>> 15), 1 | estado)
    n = (n + Math.imul(n ^ (n >>> 7), 61 | n)) ^ n
    return ((n ^ (n >>> 14)) >>> 0) / 2 ** 32
  }
}

const guardado = new Map<string, string>()
const leer = (clave: string) => guardado.get(clave) ?? null
const guardar = (clave: string, texto: string) => void guardado.set(clave, texto)
const quitar = (clave: string) => void guardado.delete(clave)
