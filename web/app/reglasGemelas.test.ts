import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { faltaEnPin } from '@/admin/cancelacion/faltaEnPin.ts'
import { propinasSugeridas } from '@/core/dinero/propinasSugeridas.ts'
import { SUBDOMINIOS_RESERVADOS, slugSubdominio, validarSubdominio } from '@/core/dominio/subdominio.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { jornada } from '@/core/fechas/jornada.ts'
import type { CopiaMenu } from '@/core/local/menuGuardado.ts'
import { type DiaCerrado, estadoHorarioWeb } from '@/core/pedidos/estadoHorarioWeb.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { esTelefono, telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import { mensualizar } from '@/finance/montos/mensualizar.ts'
import { agruparVentas, type PedidoVendido } from '@/inventory/cuentas/CuentaVendida.ts'
import { CONVERSION } from '@/inventory/preparados/ClaseDePreparado.ts'
import { leerPreparado, preparadoVacio } from '@/inventory/preparados/Preparado.ts'
import { vaAlArea } from '@/kitchen/comandas/vaAlArea.ts'
import { eleccionArmado, type ReglaArmado, textoArmado } from '@/menu/armado/Armado.ts'
import { costoDeReceta, type Insumo } from '@/menu/recetas/costoDeReceta.ts'
import { type ClubDelCliente, totalesDelPedido } from '@/ordering/checkout/totalesDelPedido.ts'
import { sucursalQueCubre, turnoDeReparto } from '@/ordering/entrega/sucursalQueCubre.ts'
import { gananciaClub } from '@/pos/club/EstadoClubCobro.ts'
import { montoDescuento } from '@/pos/cobro/calcularDescuento.ts'
import { montosCuadran } from '@/pos/cobro/cobroCaja.ts'
import { descuentoTrasAnular } from '@/pos/cobro/descuentoTrasAnular.ts'
import { METODOS } from '@/pos/cobro/PagoEscrito.ts'
import { ESTADOS_ABIERTOS } from '@/pos/cuentas/estadosAbiertos.ts'
import { type LineaOffline, preciosOffline } from '@/pos/offline/preciosOffline.ts'
import { cabeEnRanura } from '@/pos/promocion/leerPromociones.ts'
import { porSumar, resumenVentasSesion } from '@/pos/sesion/resumenVentasSesion.ts'
import { repartirPromocion } from '@/pos/ticket/repartirPromocion.ts'
import { dineroDe, PAISES } from '../../supabase/functions/_comun/paises.ts'

// Rules that the client and the backend both know. Each test asks both sides the same, so that neither changes alone.
// The hours of promotions and the words of refusals have such tests beside them.

/** As much of the test restaurant as is used here; its own types belong to another program. */
interface Taqueria {
  readonly servidor: {
    readonly base: { consultar<Fila>(texto: string, valores?: readonly unknown[]): Promise<Fila[]> }
    readonly claves: { readonly servicio: string }
    cliente(token: string): SupabaseClient
    token(usuario: string): Promise<string>
  }
  readonly cuentas: Readonly<Record<'cajero', string>>
  llamar<T>(quien: 'admin' | 'encargado' | 'cajero', funcion: string, argumentos: object): Promise<T>
  abrirCaja(quien: 'cajero'): Promise<string>
  cerrar(): Promise<void>
}
const { abrirTaqueria, casa } = await vi.importActual<{
  abrirTaqueria(): Promise<Taqueria>
  casa: Readonly<
    Record<
      | 'empresa'
      | 'centro'
      | 'mesa'
      | 'otraMesa'
      | 'platos'
      | 'bebidas'
      | 'taco'
      | 'agua'
      | 'torta'
      | 'pierna'
      | 'pin',
      string
    >
  >
}>('../../supabase/pruebas/taqueria.ts')

const backend = vi.hoisted(() => ({ cliente: undefined as SupabaseClient | undefined }))
vi.mock('@/core/backend/clienteBackend.ts', () => ({
  clienteBackend: { from: (tabla: string) => backend.cliente?.from(tabla) },
}))

let local: Taqueria
let servicio: SupabaseClient
beforeAll(async () => {
  local = await abrirTaqueria()
  const { servidor, cuentas } = local
  backend.cliente = servidor.cliente(await servidor.token(cuentas.cajero))
  servicio = servidor.cliente(servidor.claves.servicio)
})
afterAll(() => local.cerrar())

const consultar = <Fila>(texto: string, ...valores: unknown[]) =>
  local.servidor.base.consultar<Fila>(texto, valores)

/** Stores a row as it is, and gives its id. */
async function agregar(tabla: string, fila: object): Promise<string> {
  const { data } = await servicio.from(tabla).insert(fila).select('id').single().throwOnError()
  return data.id
}
const guardar = (pedido: object) =>
  agregar('orders', { branch_id: casa.centro, order_type: 'dine_in', total: 100, ...pedido })
const cobrar = (pedido: string, pagos: object[], mas: object) =>
  local.llamar('cajero', 'cobrar_cuenta', {
    p_order_ids: [pedido],
    p_pagos: pagos,
    p_clave: nuevoUuid(),
    ...mas,
  })

test('a dish, its protein and a promotion have the same price and name', async () => {
  const promocion = { company_id: casa.empresa, name: '3x2', promotion_type: 'discount_cheapest' }
  const gratis = await agregar('promotions', promocion)
  const fija = await agregar('promotions', { ...promocion, promotion_type: 'fixed_price', price: 119.9 })
  const leer = (tabla: string) => consultar(`select * from ${tabla} where company_id = $1`, casa.empresa)
  const [productos, proteinas, promociones] = await Promise.all(
    ['products', 'product_proteins', 'promotions'].map(leer),
  )
  const menu = { productos, proteinas, promociones } as unknown as CopiaMenu
  const en = (promo_id: string, promo_grupo: string, ...platillos: string[]): LineaOffline[] =>
    platillos.map((product_id) => ({ product_id, quantity: 3, promo_id, promo_grupo }))
  const lineas: LineaOffline[] = [
    { product_id: casa.taco, quantity: 2.6 },
    { product_id: casa.torta, quantity: 1, protein_id: casa.pierna },
    ...en(fija, 'a', casa.taco, casa.agua),
    // Of equally cheap dishes the first is free.
    ...en(gratis, 'b', casa.taco, casa.agua, casa.agua),
    ...en(gratis, 'c', casa.torta, casa.torta),
    // A dish counts with its protein's price: the taco is the cheaper one.
    ...en(gratis, 'd', casa.torta, casa.taco).map((linea, i) =>
      i ? linea : { ...linea, protein_id: casa.pierna },
    ),
  ]
  expect(
    await consultar(
      `select precio::float8, nombre, cantidad from unnest(privado.preciar($1, $2, false))`,
      casa.empresa,
      JSON.stringify(lineas),
    ),
  ).toEqual(preciosOffline(lineas, menu))
})

test('whoever picks no promotion gets those that a cashier would find in the same dishes', async () => {
  // The same in every run, so that a failure can be looked at.
  let estado = 20
  const hasta = (n: number) => {
    estado = (Math.imul(estado, 1_664_525) + 1_013_904_223) >>> 0
    return Math.floor((estado / 2 ** 32) * n)
  }
  const deCasa = { company_id: casa.empresa }
  const carta = await Promise.all(
    [100, 90, 70, 60, 20, 10].map(async (price, i) => {
      const category_id = i % 2 ? casa.bebidas : casa.platos
      return {
        id: await agregar('products', { ...deCasa, category_id, name: `${price}`, price }),
        category_id,
        price,
      }
    }),
  )
  type Platillos = typeof carta
  async function deFuera(platillos: Platillos): Promise<number> {
    const [oferta] = await consultar<{ descuento: number }>(
      `select coalesce(descuento, 0)::float8 as descuento
       from privado.mejor_promocion($1, $2, 'pickup', privado.preciar($1, $3, false))`,
      casa.empresa,
      casa.centro,
      JSON.stringify(platillos.map(({ id }) => ({ product_id: id, quantity: 1 }))),
    )
    return oferta?.descuento ?? 0
  }
  let [dado, posible] = [0, 0]
  for (let n = 0; n < 150; n++) {
    await consultar('delete from promotions where company_id = $1', casa.empresa)
    const promotion_type = ['discount_cheapest', 'fixed_price'][hasta(2)] ?? ''
    const promocion = { name: 'Una', promotion_type, price: 10 * hasta(15) }
    const dePromocion = { ...deCasa, promotion_id: await agregar('promotions', { ...deCasa, ...promocion }) }
    const ranuras = Array.from({ length: 2 + hasta(2) }, () => ({
      must_be_participant: hasta(2) === 1,
      category_id: [null, casa.platos, casa.bebidas][hasta(3)] ?? null,
    }))
    const participantes = new Set(carta.flatMap(({ id }) => (hasta(2) ? [id] : [])))
    for (const ranura of ranuras) await agregar('promotion_items', { ...dePromocion, ...ranura })
    for (const product_id of participantes) {
      await consultar(
        'insert into product_promotions (company_id, promotion_id, product_id) values ($1, $2, $3)',
        casa.empresa,
        dePromocion.promotion_id,
        product_id,
      )
    }

    /** What the till takes off in the best case, with the promotion made up as often as it pays. */
    function enCaja(quedan: Platillos, elegidos: Platillos = []): number {
      const ranura = ranuras[elegidos.length]
      if (ranura) {
        const caben = quedan.filter((uno) => cabeEnRanura(ranura, uno, participantes))
        return Math.max(
          0,
          ...caben.map((uno) => enCaja(quedan.toSpliced(quedan.indexOf(uno), 1), [...elegidos, uno])),
        )
      }
      const precios = repartirPromocion(promocion, elegidos)
      const ahorro = elegidos.reduce((suma, { price }, i) => suma + price - (precios[i]?.precio ?? 0), 0)
      return ahorro > 0 ? ahorro + enCaja(quedan) : 0
    }
    const platillos = Array.from({ length: 2 + hasta(4) }, () => carta[hasta(carta.length)]).filter(
      (uno) => !!uno,
    )
    const [descuento, mejor] = [await deFuera(platillos), enCaja(platillos)]
    const caso = JSON.stringify({ promocion, ranuras, participantes: [...participantes], platillos })
    expect(descuento, caso).toBeLessThanOrEqual(mejor)
    if (platillos.length === ranuras.length) expect(descuento, caso).toBe(mejor)
    dado += descuento
    posible += mejor
  }
  await consultar('delete from promotions where company_id = $1', casa.empresa)
  // Of more dishes than it takes a cashier may find a better pair.
  expect(dado / posible).toBeGreaterThan(0.99)

  // A dish, and whatever one likes with it: the dearest dishes come together.
  const unoMas = { ...deCasa, name: 'Uno más', promotion_type: 'discount_cheapest' }
  const dePromocion = { ...deCasa, promotion_id: await agregar('promotions', unoMas) }
  for (const category_id of [casa.platos, null])
    await agregar('promotion_items', { ...dePromocion, category_id })
  const pedidos = [100, 100, 70, 70, 20, 10].flatMap((precio) =>
    carta.filter(({ price }) => price === precio),
  )
  expect(await deFuera(pedidos)).toBe(180)
  await consultar('delete from promotions where company_id = $1', casa.empresa)
})

test('a drawer holds the same, with tips, and the rest was paid in the same ways', async () => {
  const p_session_id = await local.abrirCaja('cajero')
  const deCaja = { p_session_id }
  await cobrar(await guardar({}), [{ metodo: 'efectivo', monto: 110 }], { ...deCaja, p_propina: 10 })
  const partes = ['efectivo', 'tarjeta', 'app'].map((metodo, i) => ({ metodo, monto: [33.34, 50, 20][i] }))
  await cobrar(await guardar({}), partes, { ...deCaja, p_propina: 13.33, p_descuento: 10 - 0.01 })
  await cobrar(await guardar({ paid_online: true, total: 70 }), [], deCaja)
  // Paid to drivers, now and before the drawer was opened.
  for (const hace of [0, 86_400_000]) {
    const paid_at = new Date(Date.now() - hace).toISOString()
    await guardar({ status: 'pagado', payment_method: 'transferencia', total: 60, tips: 5, paid_at })
  }
  const retiro = { session_id: p_session_id, user_id: local.cuentas.cajero, branch_id: casa.centro }
  await agregar('cash_withdrawals', { ...retiro, amount: 20.5, reason: 'Hielo' })
  const sesiones = servicio.from('cash_register_sessions')
  const { data: caja } = await sesiones.select().eq('id', p_session_id).single().throwOnError()
  const resumen = await resumenVentasSesion(porSumar(caja, null))
  const { data: corte } = await sesiones
    .update({ status: 'closed', actual_cash: 0 })
    .eq('id', p_session_id)
    .select('expectedCash:expected_cash, cardTotal:card_total, webTotal:web_total, otherTotal:other_total')
    .single()
    .throwOnError()
  expect(resumen).toMatchObject({ ...corte, ordersCount: 4, webTotal: 70 })
})

test('a member is credited what the till has promised', async () => {
  const p_session_id = await local.abrirCaja('cajero')
  const celular = '5512345678'
  // Double days are those of the branch, whose date is another one than that of UTC.
  await consultar(
    'update club_config set dias_dobles = array[extract(isodow from privado.hoy(company_id))::integer] where company_id = $1',
    casa.empresa,
  )
  for (const total of [33.3, 89.9, 100.1, 1234.57]) {
    // Bringing it earns nothing.
    const delivery_fee = 25
    const pedido = await guardar({ total: total + delivery_fee, delivery_fee })
    await cobrar(pedido, [{ metodo: 'efectivo', monto: total + delivery_fee }], { p_session_id })
    const ligar = { p_order_ids: [pedido], p_phone: celular, p_name: 'Ana', p_acepta: null, p_club: true }
    const { club_ganado } = await local.llamar<{ club_ganado: number }>('cajero', 'caja_ligar_cliente', ligar)
    const [bono] = await consultar<{ monto: number }>(
      `select coalesce(sum(monto), 0)::float8 as monto from club_movimientos where order_id = $1 and tipo = 'bono'`,
      pedido,
    )
    const cliente = await local.llamar<Parameters<typeof gananciaClub>[0]>('cajero', 'club_buscar', {
      p_dato: celular,
    })
    expect(club_ganado - (bono?.monto ?? 0), `${total}`).toBeCloseTo(gananciaClub(cliente, total), 5)
  }
})

test('what the kitchen makes costs the same, and so do the dishes made of it', async () => {
  const deCasa = { company_id: casa.empresa }
  const insumo = (name: string, cost_per_unit: number, yield_factor: number) =>
    agregar('ingredients', { ...deCasa, name, cost_per_unit, yield_factor })
  const [res, chile, salsa] = [
    await insumo('Res', 0.1873, 0.83),
    await insumo('Chile', 0.07, 1),
    await insumo('Salsa', 1, 1),
  ]
  const leerInsumos = async () => {
    const columnas = 'id, name, unit, cost_per_unit, yield_factor'
    return (await servicio.from('ingredients').select(columnas).throwOnError()).data as unknown as Insumo[]
  }
  const renglones = [
    { clave: '1', ingredient_id: res, cantidad: '400' },
    { clave: '2', ingredient_id: chile, cantidad: '350' },
  ]
  const forma = { ...preparadoVacio(), nombre: 'Salsa', rinde: '700', renglones }
  const preparado = leerPreparado(forma, await leerInsumos(), CONVERSION.falta)
  if (typeof preparado === 'string') throw new Error(preparado)
  const conversion = { result_ingredient_id: salsa, result_name: 'Salsa', result_unit: 'g' }
  const conversion_id = await agregar('ingredient_conversions', {
    ...deCasa,
    ...conversion,
    source_quantity: 0,
    result_quantity: preparado.rinde,
  })
  for (const componente of preparado.componentes) {
    await agregar('conversion_inputs', { ...deCasa, conversion_id, ...componente })
  }
  // As after a purchase that changed nothing else.
  await consultar('select privado.llevar_costos(null, array[$1::uuid])', res)
  const costos = new Map((await leerInsumos()).map((uno) => [uno.id, uno]))
  expect(costos.get(salsa)?.cost_per_unit).toBeCloseTo(preparado.costo, 8)

  const receta = [
    { ingredient_id: salsa, quantity: 35.5 },
    { ingredient_id: res, quantity: 120 },
  ]
  await local.llamar('admin', 'guardar_receta', { p_product: casa.torta, p_lineas: receta })
  await local.llamar('encargado', 'registrar_consumo_interno', {
    p_branch: casa.centro,
    p_kind: 'personal',
    p_items: [{ product_id: casa.torta, quantity: 1 }],
    p_person: 'Ana',
  })
  const [consumo] = await consultar<{ costo: number }>(
    'select unit_cost::float8 as costo from privado.internal_consumption where product_id = $1',
    casa.torta,
  )
  expect(consumo?.costo).toBeCloseTo(costoDeReceta(receta, costos), 4)
})

test('the backend takes every way to pay that a till offers', async () => {
  const [caja] = await consultar<{ id: string }>(
    `select id from cash_register_sessions where status = 'open'`,
  )
  const p_session_id = caja?.id ?? (await local.abrirCaja('cajero'))
  for (const { valor: metodo } of METODOS) {
    const pedido = await guardar({})
    expect(await cobrar(pedido, [{ metodo, monto: 100 }], { p_session_id })).toMatchObject({ metodo })
  }
})

test('a split may miss the total by the same cent', async () => {
  for (const falta of [-0.02, -0.01, 0, 0.01, 0.02]) {
    const pagos = JSON.stringify([
      { metodo: 'efectivo', monto: 50 },
      { metodo: 'tarjeta', monto: 50.1 + falta },
    ])
    const cuadra = await consultar('select privado.cuadrar_pagos($1, 100.1)', pagos).then(
      () => true,
      () => false,
    )
    expect(cuadra, `${falta}`).toBe(montosCuadran(100.1 + falta, 100.1))
  }
})

test('the same orders make one sale', async () => {
  const ahora = new Date().toISOString()
  const anteayer = new Date(Date.now() - 2 * 86_400_000).toISOString()
  const uno = {
    status: 'pagado',
    table_id: casa.mesa,
    is_takeaway: false,
    paid_at: ahora,
    created_at: anteayer,
  }
  for (const distinto of [{}, { table_id: casa.otraMesa }, { is_takeaway: true }, { paid_at: anteayer }]) {
    await consultar('delete from orders')
    const otro = { ...uno, created_at: ahora, ...distinto }
    await guardar(uno)
    const deHoy = await guardar(otro)
    const pedidos = [uno, otro].map((pedido, i) => ({
      id: `${i}`,
      total: 1,
      tips: 0,
      discount_amount: 0,
      ...pedido,
    }))
    // A sale that began on another day is the administration's to delete.
    const borrado = local.llamar('encargado', 'eliminar_venta', {
      p_order_ids: [deHoy],
      p_justificacion: 'Error',
    })
    const esDeAntes = await borrado.then(
      () => false,
      () => true,
    )
    expect(esDeAntes, JSON.stringify(distinto)).toBe(
      agruparVentas(pedidos as unknown as PedidoVendido[]).length === 1,
    )
  }
})

test('the same states are open', async () => {
  for (const status of ['pendiente', 'preparando', 'preparado', 'pagado', 'cancelado']) {
    await consultar('delete from orders')
    await guardar({ status, table_id: casa.mesa, paid_at: new Date().toISOString() })
    await consultar('select privado.actualizar_mesas(array[$1::uuid])', casa.mesa)
    const mesa = await consultar('select status from restaurant_tables where id = $1', casa.mesa)
    const abierto = ESTADOS_ABIERTOS.some((estado) => estado === status)
    expect(mesa, status).toEqual([{ status: abierto ? 'ocupada' : 'libre' }])
  }
})

test('a branch takes orders at the same moments, and says the same of itself', async () => {
  const zona = 'America/Cancun'
  const sucursal = await agregar('branches', {
    company_id: casa.empresa,
    name: 'Bar',
    slug: 'bar',
    timezone: zona,
  })
  const cerrar = (date: string, branch_id: string | null, reason: string | null) =>
    servicio
      .from('closure_days')
      .insert({ company_id: casa.empresa, date, branch_id, reason })
      .select()
      .throwOnError()
  // The 8th of January is a Friday.
  await cerrar('2027-01-09', null, null)
  await cerrar('2027-01-15', sucursal, 'inventario')
  await cerrar('2027-01-15', null, 'luto')
  const { data: cierres } = await servicio.from('closure_days').select().throwOnError()
  const estados: Record<string, string> = {}
  const preguntar = async (cambios: object, pausada: boolean, ...momentos: string[]) => {
    await consultar(
      'update privado.business_settings set usa_comandera = $2 where branch_id = $1',
      sucursal,
      pausada,
    )
    const { data: ajustes } = await servicio
      .from('business_settings')
      .update({ ...cambios, delivery_fee: 0 })
      .eq('branch_id', sucursal)
      .select()
      .single()
      .throwOnError()
    for (const momento of momentos) {
      const [estado] = await consultar<{ open: boolean; label: string }>(
        'select abierta as open, etiqueta as label from privado.estado_de_pedidos($1, true, $2)',
        sucursal,
        `${momento}:30-05`,
      )
      const suya = { ajustes, zona, cierres: cierres as DiaCerrado[], pausada }
      expect(estadoHorarioWeb(suya, new Date(`${momento}:30-05:00`)), momento).toEqual(estado)
      estados[momento] = `${estado?.open ? 'sí' : 'no'}, ${estado?.label}`
    }
  }
  await consultar(
    `insert into comandera_estaciones (branch_id, device_id, visto_en) values ($1, 'caja', now() - interval '1 hour')`,
    sucursal,
  )

  // A later branch sells nothing online until somebody says so.
  await preguntar({}, false, '2027-01-29 21:00')
  await preguntar(
    { web_enabled: true, web_open_time: '13:00', web_close_time: '22:00' },
    false,
    '2027-01-11 12:59',
    '2027-01-11 13:00',
    '2027-01-11 22:00',
    '2027-01-11 22:01',
  )
  const deNoche = {
    web_open_time: '20:00',
    web_close_time: '02:00',
    web_schedule_days: ['viernes', 'sabado'],
  }
  await preguntar(
    deNoche,
    false,
    '2027-01-08 01:00',
    '2027-01-08 20:00',
    '2027-01-09 02:00',
    '2027-01-09 02:01',
  )
  await preguntar(
    deNoche,
    false,
    '2027-01-10 01:00',
    '2027-01-15 21:00',
    '2027-01-16 01:00',
    '2027-01-17 01:00',
  )
  await preguntar(deNoche, false, '2027-01-13 21:00')
  await preguntar(deNoche, true, '2027-01-22 21:00', '2027-01-22 19:00')
  expect(estados).toEqual({
    '2027-01-11 12:59': 'no, Horario: 13:00–22:00',
    '2027-01-11 13:00': 'sí, Horario: 13:00–22:00',
    '2027-01-11 22:00': 'sí, Horario: 13:00–22:00',
    '2027-01-11 22:01': 'no, Horario: 13:00–22:00',
    // Thursday was no day to open, and Friday's evening is still to come.
    '2027-01-08 01:00': 'no, Horario: 20:00–02:00',
    '2027-01-08 20:00': 'sí, Horario: 20:00–02:00',
    // Friday's guests are served to the end, though Saturday is closed.
    '2027-01-09 02:00': 'sí, Horario: 20:00–02:00',
    '2027-01-09 02:01': 'no, Hoy estamos cerrados',
    '2027-01-10 01:00': 'no, Hoy domingo no abrimos',
    '2027-01-15 21:00': 'no, Hoy estamos cerrados por inventario',
    '2027-01-16 01:00': 'no, Horario: 20:00–02:00',
    '2027-01-17 01:00': 'sí, Horario: 20:00–02:00',
    '2027-01-13 21:00': 'no, Hoy miércoles no abrimos',
    '2027-01-22 21:00': 'no, Por ahora no estamos recibiendo pedidos en línea',
    '2027-01-22 19:00': 'no, Horario: 20:00–02:00',
    '2027-01-29 21:00': 'no, Pedidos en línea no disponibles',
  })
})

test('the day being served is the same, and lasts as long as the evening', async () => {
  // The clocks go back there on the 7th of November at two.
  const zona = 'America/Tijuana'
  const sucursal = await agregar('branches', {
    company_id: casa.empresa,
    name: 'Cantina',
    slug: 'cantina',
    timezone: zona,
  })
  const { cajero } = local.cuentas
  const dia = async (abre: string, cierra: string, caja: string | null, momento: string) => {
    await consultar(
      'update privado.business_settings set web_open_time = $2, web_close_time = $3 where branch_id = $1',
      sucursal,
      abre,
      cierra,
    )
    if (caja)
      await agregar('cash_register_sessions', {
        branch_id: sucursal,
        user_id: cajero,
        opening_balance: 0,
        opened_at: caja,
      })
    const [fila] = await consultar<{ dia: string }>(
      'select privado.jornada($1, $2)::text as dia',
      sucursal,
      momento,
    )
    await consultar('delete from cash_register_sessions where branch_id = $1', sucursal)
    const servicio = { abre, cierra, cajas: caja ? [caja] : [] }
    expect(jornada(servicio, zona, new Date(momento)), momento).toBe(fila?.dia)
    return fila?.dia.slice(-2)
  }
  const deNoche = (momento: string) => dia('18:00', '01:30', null, momento)
  expect(await deNoche('2027-06-05T01:30:59-07:00')).toBe('04')
  expect(await deNoche('2027-06-05T01:31:00-07:00')).toBe('05')
  expect(await deNoche('2027-11-07T01:20:00-07:00')).toBe('06')
  // An hour later the clock shows the same, and the house has closed.
  expect(await deNoche('2027-11-07T01:20:00-08:00')).toBe('07')

  const conCaja = (caja: string, momento: string) => dia('13:00', '22:00', caja, momento)
  expect(await conCaja('2027-06-04T09:00:00-07:00', '2027-06-05T01:30:00-07:00')).toBe('04')
  // Forgotten: neither the next morning nor the next night is the day on which it was opened.
  expect(await conCaja('2027-06-04T18:00:00-07:00', '2027-06-05T06:00:00-07:00')).toBe('05')
  expect(await conCaja('2027-06-04T18:00:00-07:00', '2027-06-06T00:30:00-07:00')).toBe('06')
  expect(await conCaja('2027-06-05T00:10:00-07:00', '2027-06-05T00:30:00-07:00')).toBe('05')

  // The count shows what was charged twice: there is an hour to put it right.
  await agregar('cash_register_sessions', {
    branch_id: sucursal,
    user_id: cajero,
    status: 'closed',
    opening_balance: 0,
    opened_at: '2027-06-04T18:00:00-07:00',
    closed_at: '2027-06-05T00:20:00-07:00',
  })
  expect(
    await consultar(
      `select array(select extract(day from privado.jornada($1, m))::integer
        from unnest('{2027-06-05 01:19-07, 2027-06-05 01:20-07}'::timestamptz[]) m) as dias`,
      sucursal,
    ),
  ).toEqual([{ dias: [4, 5] }])
  await consultar('delete from cash_register_sessions where branch_id = $1', sucursal)
})

test('an amount has the same monthly equivalent', async () => {
  const frecuencias = ['daily', 'weekly', 'biweekly', 'monthly', 'yearly', 'Weekly', null]
  const filas = await consultar<{ mes: string }>(
    'select privado.mensualizar(1200, f) as mes from unnest($1::text[]) with ordinality u (f, n) order by n',
    frecuencias,
  )
  const meses = frecuencias.map((frecuencia) => mensualizar('1200.00', frecuencia))
  expect(meses).toEqual([36_525, 5200, 2400, 1200, 100, 1200, 1200])
  meses.forEach((mes, i) => {
    expect(Number(filas[i]?.mes)).toBeCloseTo(mes, 6)
  })
  expect(mensualizar('', 'weekly')).toBe(0)
})

test('the kitchen reads the same of a tray', async () => {
  const regla = (category_id: string, nombre: string, cantidad: number, orden: number): ReglaArmado => ({
    category_id,
    nombre,
    cantidad,
    orden,
    productos: null,
  })
  const reglas = [regla(casa.bebidas, 'Bebida', 1, 1), regla(casa.platos, 'Platos', 3, 2)]
  const charola = await agregar('products', {
    company_id: casa.empresa,
    category_id: casa.platos,
    name: 'Charola',
    price: 300,
  })
  for (const una of reglas) {
    await agregar('product_armado', { company_id: casa.empresa, product_id: charola, ...una })
  }
  const opciones = [
    { clave: 'agua', product_id: casa.agua, nombre: 'Agua', category_id: casa.bebidas },
    { clave: 'taco', product_id: casa.taco, nombre: 'Taco', category_id: casa.platos },
    {
      clave: 'torta',
      product_id: casa.torta,
      protein_id: casa.pierna,
      nombre: 'Torta (Pierna)',
      category_id: casa.platos,
    },
  ].map((opcion) => ({ ...opcion, no_disponible_en: [] }))
  const eleccion = { torta: 1, taco: 2, agua: 1 }
  expect(
    await consultar(
      'select privado.texto_armado($1, $2) as texto',
      charola,
      JSON.stringify(eleccionArmado(opciones, eleccion)),
    ),
  ).toEqual([{ texto: textoArmado(reglas, opciones, eleccion) }])
})

test('the same dishes are made by a kitchen', async () => {
  const area = (name: string, is_active: boolean) =>
    agregar('work_areas', { branch_id: casa.centro, name, pin_code: name, is_active })
  const [fuego, cerrada] = [await area('7001', true), await area('7002', false)]
  const activas = new Set([fuego])
  for (const no_va_a_cocina of [true, false]) {
    for (const [work_area_id, areas_extra] of [
      [null, null],
      [cerrada, []],
      [fuego, null],
      [cerrada, [fuego]],
    ] as const) {
      const reparto = { work_area_id, areas_extra: areas_extra && [...areas_extra], no_va_a_cocina }
      await servicio.from('products').update(reparto).eq('id', casa.agua).throwOnError()
      const [alla] = await consultar<{ si: boolean }>(
        'select privado.se_prepara($1, $2) as si',
        casa.agua,
        casa.centro,
      )
      const producto = { id: casa.agua, category_id: casa.bebidas, ...reparto }
      const aqui = [fuego, 'otra'].some((una) => vaAlArea(producto, una, activas))
      expect(alla?.si, JSON.stringify(reparto)).toBe(aqui)
    }
  }
})

test('the same branch brings an order to a place', async () => {
  await consultar('delete from branches where id <> $1 and company_id = $2', casa.centro, casa.empresa)
  const esquinas = (...puntos: [unknown, unknown][]) => puntos.map(([lat, lng]) => ({ lat, lng }))
  // Like a U that is open to the north, a square over half of it, and what encloses nothing.
  const zonas = [
    esquinas([0, 0], ['0', '9'], [9, 9], [9, 6], [3, 6], [3, 3], [9, 3], [9, 0], ['x', 0]),
    esquinas([2.5, 2.5], [2.5, 12.25], [12, 12.25], [12, 2.5]),
    esquinas([0, 0], [9, 9]),
    null,
    // Closed down.
    esquinas([-2, -2], [-2, 14], [14, 14], [14, -2]),
  ]
  for (const [i, delivery_zone] of zonas.entries()) {
    const nueva = { company_id: casa.empresa, name: `${i}`, slug: `z${i}`, display_order: i }
    const id = await agregar('branches', { ...nueva, delivery_zone, is_active: i < 4 })
    await servicio
      .from('business_settings')
      .update({ web_enabled: true })
      .eq('branch_id', id)
      .select()
      .throwOnError()
  }
  const { data: sucursales } = await servicio
    .from('branches')
    .select('id, name, delivery_zone')
    .eq('company_id', casa.empresa)
    .eq('is_active', true)
    .order('display_order')
    .throwOnError()
  const sinReparto = sucursales[1]?.id
  const halladas = new Set<string | undefined>()
  for (const apagada of [undefined, sinReparto]) {
    await consultar(
      'update business_settings set delivery_enabled = false where branch_id = $1',
      apagada ?? null,
    )
    for (let lat = -1; lat <= 13; lat += 0.7) {
      for (let lng = -1; lng <= 13; lng += 0.7) {
        const [fila] = await consultar<{ id: string | null }>(
          'select privado.sucursal_que_cubre($1, $2, $3) as id',
          casa.empresa,
          lat,
          lng,
        )
        const aqui = sucursalQueCubre({ lat, lng }, sucursales, ({ id }) =>
          turnoDeReparto(id !== apagada, true),
        )
        expect(aqui?.id ?? null, `${lat}, ${lng}`).toBe(fila?.id)
        halladas.add(aqui?.name)
      }
    }
  }
  expect([...halladas].sort()).toEqual(['0', '1', undefined])
})

test('the site shows what an order will cost and earn', async () => {
  const [usuario] = await consultar<{ id: string }>(
    `insert into auth.users (id, email) values (gen_random_uuid(), 'ana@prueba.test') returning id`,
  )
  const cliente = await agregar('customers', {
    company_id: casa.empresa,
    user_id: usuario?.id,
    name: 'Ana',
    phone: '5587651234',
  })
  await consultar(
    `insert into club_miembros (customer_id, company_id, codigo) values ($1, $2, 'CL-0000-0002')`,
    cliente,
    casa.empresa,
  )
  await consultar(
    `insert into club_movimientos (company_id, customer_id, tipo, monto) values ($2, $1, 'bono', 123.45)`,
    cliente,
    casa.empresa,
  )
  const [caja] = await consultar<{ id: string }>(
    `select id from cash_register_sessions where status = 'open'`,
  )
  const p_session_id = caja?.id ?? (await local.abrirCaja('cajero'))
  const items = [{ product_id: casa.taco, quantity: 3 }]
  for (const usar_saldo of [true, false]) {
    const { data: cotizacion } = await servicio
      .rpc('cotizar_de_fuera', {
        p_company: casa.empresa,
        p_branch: casa.centro,
        p_tipo: 'pickup',
        p_items: items,
      })
      .throwOnError()
    const [ficha] = await consultar<{ club: ClubDelCliente }>(
      'select privado.club_ficha($1, $2, privado.hoy($1, $3)) as club',
      casa.empresa,
      cliente,
      casa.centro,
    )
    const { total, ganancia } = totalesDelPedido({
      subtotal: 0,
      tipo: 'pickup',
      envio: null,
      cotizacion,
      club: ficha?.club ?? null,
      usarSaldo: usar_saldo,
    })
    const solicitud_key = `pedido-${nuevoUuid()}`
    const { data: hecho } = await servicio
      .rpc('pedir_en_linea', {
        p_company: casa.empresa,
        p_solicitud: { solicitud_key, branch: casa.centro, order_type: 'pickup', items, usar_saldo },
        p_usuario: usuario?.id,
        p_visitante: null,
      })
      .throwOnError()
    expect(total).toBe(hecho.total_a_pagar)
    await cobrar(hecho.order_id, [{ metodo: 'efectivo', monto: total }], { p_session_id })
    expect(
      await consultar(
        `select monto::float8 as ganancia from club_movimientos where order_id = $1 and tipo = 'gana'`,
        hecho.order_id,
      ),
    ).toEqual([{ ganancia }])
  }
})

test('a new PIN is refused alike, in the same words', async () => {
  for (const p_pin of ['12345', '777777', '012345', '123456', '654321', '543210', '234567', '112233']) {
    const dicho = await local.llamar('admin', 'set_pin_cancelacion', { p_branch: casa.centro, p_pin }).then(
      () => null,
      ({ message }: Error) => message,
    )
    expect(faltaEnPin(p_pin, p_pin)).toBe(dicho)
  }
})

test('an address for a new restaurant is made and judged alike', async () => {
  const nombres = [
    'Café & Bar — Ñandú',
    '  --Pizzería 24/7!!',
    `${'a'.repeat(39)} bcdefghij`,
    '¡!',
    'ÀÉÎ õü',
    'Kapıcı ĐŁØÆŒß',
  ]
  const escritas = [
    'ab',
    'a--b',
    '-ab',
    'mi-taqueria',
    'a'.repeat(41),
    'caja2',
    '',
    ...SUBDOMINIOS_RESERVADOS,
  ]
  const [fila] = await consultar(
    `select array(select privado.subdominio_de(n) from unnest($1::text[]) with ordinality u (n, i) order by i) as hechas,
      array(select privado.falta_en_subdominio(e) from unnest($2::text[]) with ordinality u (e, i) order by i) as faltas,
      cardinality(privado.subdominios_reservados()) as reservadas`,
    nombres,
    escritas,
  )
  expect(fila).toEqual({
    hechas: nombres.map(slugSubdominio),
    faltas: escritas.map(validarSubdominio),
    reservadas: SUBDOMINIOS_RESERVADOS.size,
  })
})

test('what differs between countries is known alike', async () => {
  const paises = await consultar(
    `select country as code, currency, decimales, redondo::float8, digitos, prefijo, zonas, impuesto, tax_rate::float8,
      id_fiscal as "idFiscal", dias_extra as "diasExtra", propinas from privado.paises()`,
  )
  expect(paises).toEqual(PAISES.map(({ name: _, lada: __, ...pais }) => pais))
})

test('refusals write amounts with the marks of the restaurant’s country, as its screens do', async () => {
  await consultar(`insert into companies (slug, name, currency, locale)
    select 'importes-' || lower(country), country, currency, 'es-' || country from privado.paises()`)
  const escritos = await consultar<{ locale: string; currency: string; importe: string }>(
    `select locale, currency, privado.con_moneda(id, 1234567.5) as importe from companies where slug like 'importes-%'`,
  )
  expect(escritos).toHaveLength(PAISES.length)
  for (const { locale, currency, importe } of escritos) {
    const { decimales } = dineroDe(currency)
    const enPantalla = new Intl.NumberFormat(locale, {
      minimumFractionDigits: decimales,
      maximumFractionDigits: decimales,
    }).format(1234567.5)
    expect(importe.slice(-3), locale).toBe(enPantalla.slice(-3))
    expect(importe).toMatch(/\D1(,234,567\.50|\.234\.567,50|\.234\.568)$/)
  }
})

test('a number is known by the same digits, and a foreign one by its country’s code too', async () => {
  await consultar(`insert into companies (slug, name, country)
    select 'telefonos-' || lower(country), country, country from privado.paises()`)
  const escritos = [
    '12345678901',
    '+33 6 12 34 56 78',
    '0033 6 12 34 56 78',
    '+52 1 55 1234 5678',
    '+1 (415) 555-0100',
    '+',
    // Cut to a Spanish number, the first two would be somebody's in Madrid.
    '33 6 12 34 56 78',
    '06 12 34 56 78',
    '34 612 345 678',
    '521 55 1234 5678',
    '099 123 4567',
    '+34 612 345 6',
    '+52 55 1234 56',
    '0351 15 234 5678',
    '+54 9 2901 15 23 4567',
    '15 2345 6789',
  ]
  const guardados = await consultar<{ country: string; numeros: string[]; enteros: boolean[] }>(
    `select country, array_agg(numero order by n) as numeros, array_agg(privado.es_telefono(id, numero) order by n) as enteros
     from companies, unnest($1::text[]) with ordinality e (escrito, n), privado.telefono_nacional(id, escrito) numero
     where slug like 'telefonos-%' group by 1`,
    escritos,
  )
  expect(guardados).toHaveLength(PAISES.length)
  for (const { country, numeros, enteros } of guardados) {
    fijarEmpresaActual({ country } as Empresa)
    const enElCliente = escritos.map((escrito) => telefonoDiezDigitos(escrito))
    expect(numeros, country).toEqual(enElCliente)
    expect(enteros, country).toEqual(enElCliente.map(esTelefono))
    expect(numeros[1]).toBe('+33612345678')
  }
  fijarEmpresaActual(null)
})

test('where nobody pays with cents, what is shared, taken off, tipped or given back is whole on both sides', async () => {
  await consultar(
    `update companies set country = 'CL', currency = 'CLP', locale = 'es-CL' where id = $1`,
    casa.empresa,
  )
  fijarEmpresaActual({ country: 'CL', currency: 'CLP', locale: 'es-CL' } as Empresa)
  await consultar('update products set price = 4990 where id = $1', casa.taco)
  const pedir = async (quantity: number, p_descuento: number) => {
    const { order_id, total, discount_amount } = await local.llamar<
      Record<'total' | 'discount_amount', number> & { order_id: string }
    >('cajero', 'crear_pedido_local', {
      p_branch_id: casa.centro,
      p_tipo: 'mesa',
      p_table_id: casa.mesa,
      p_items: [{ product_id: casa.taco, quantity }],
      p_clave: nuevoUuid(),
      p_descuento,
      p_descuento_tipo: 'percentage',
      p_descuento_motivo: 'Vecinos',
    })
    expect(discount_amount).toBe(montoDescuento('percentage', p_descuento, total))
    return { id: order_id, total, discount_amount, club_usado: 0, delivery_fee: 0 }
  }
  const [uno, otro] = [await pedir(3, 12.5), await pedir(1, 7.5)]

  // Of the first order's tacos one is taken off.
  await local.llamar('admin', 'set_pin_cancelacion', { p_branch: casa.centro, p_pin: casa.pin })
  const [renglon] = await consultar<{ id: string }>('select id from order_items where order_id = $1', uno.id)
  await local.llamar('cajero', 'void_order_item', {
    p_item_id: renglon?.id,
    p_cantidad: 1,
    p_pin: casa.pin,
    p_reason: 'Se cayó',
    p_op_id: nuevoUuid(),
  })
  const leer = (campo: string) =>
    consultar<{ monto: number }>(
      `select ${campo}::float8 as monto from orders where id = any ($1) order by total desc`,
      [uno.id, otro.id],
    ).then((filas) => filas.map(({ monto }) => monto))
  const queda = descuentoTrasAnular(uno, 9980).discount_amount
  expect(await leer('discount_amount')).toEqual([queda, otro.discount_amount])

  const total = 9980 + 4990
  const descuento = montoDescuento('percentage', 15, total)
  const propina = propinasSugeridas(total - descuento)[0]?.monto ?? 0
  expect(propina).toBe(1272)
  const [caja] = await consultar<{ id: string }>(
    `select id from cash_register_sessions where status = 'open' and user_id = $1`,
    local.cuentas.cajero,
  )
  const sesion = caja?.id ?? (await local.abrirCaja('cajero'))
  await local.llamar('cajero', 'cobrar_cuenta', {
    p_order_ids: [uno.id, otro.id],
    p_pagos: [{ metodo: 'efectivo', monto: total - descuento + propina }],
    p_session_id: sesion,
    p_clave: nuevoUuid(),
    p_descuento: descuento,
    p_descuento_tipo: 'percentage',
    p_descuento_motivo: 'Vecinos',
    p_propina: propina,
  })
  const [descuentos, propinas] = [await leer('discount_amount'), await leer('tips')]
  expect([...descuentos, ...propinas].every(Number.isInteger)).toBe(true)
  const sumar = (montos: readonly number[]) => montos.reduce((suma, monto) => suma + monto, 0)
  expect([descuentos, propinas].map(sumar)).toEqual([descuento, propina])

  // A till that was open during an update still takes off its 20 % in hundredths, and what a manager allowed before it holds
  // them: neither needs another word.
  for (const [guardado, alCobrar] of [
    [0, 2469.4],
    [3086.75, 3087],
  ]) {
    await consultar('update products set price = 12347 where id = $1', casa.taco)
    const { id } = await pedir(1, 0)
    await consultar('update orders set discount_amount = $2 where id = $1', id, guardado)
    await local.llamar('cajero', 'cobrar_cuenta', {
      p_order_ids: [id],
      p_pagos: [{ metodo: 'efectivo', monto: 12347 - Number(alCobrar) }],
      p_session_id: sesion,
      p_clave: nuevoUuid(),
      p_descuento: alCobrar,
      p_descuento_tipo: 'fixed',
      p_descuento_motivo: 'Vecinos',
    })
  }
  fijarEmpresaActual(null)
})
