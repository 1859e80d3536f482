/*
 * Draws carts at random, has the till price each one in several ways, and compares the lowest
 * price with what a quote, an online order and an order by phone ask for the same lines. The till
 * is the measure: no total is worked out here, and `conPromocion` just arranges the dishes as a
 * cashier would. The menu, the promotions and the coupon exist twice, as constants and as rows
 * written in `beforeAll`, and both must agree.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

// Whatever way an order comes from outside, it costs the least that the till would ask for the same dishes: with one of the
// promotions, or with the coupon's discount.

const id = (n: number) => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`
/**
 * Fixed ids, so that they can be used as keys in `MENU` and written into the SQL. `id(71)` ends in
 * `000000000071`. The cast is there because `map` gives an array of unknown length.
 */
const [flan, sopa, dosPorUno, combo, socia] = [71, 72, 81, 82, 91].map(id) as [
  string,
  string,
  string,
  string,
  string,
]
const CARRITOS = 60
const CUPON = { codigo: 'VERANO', porcentaje: 12.5 }
const ENVIO = 37.5

/**
 * `precio` is used just to sort the dishes by value. It must still match the database, or the
 * groups would not be those of the dearest dishes and the till would give a higher minimum.
 */
interface Platillo {
  readonly product_id: string
  readonly precio: number
  readonly protein_id?: string
  /** In which promotions it takes part, and in which place. */
  readonly lugares: Readonly<Partial<Record<string, 'plato' | 'bebida'>>>
}
/**
 * `lugares` repeats what the promotion rows below say. The drink is tied to the combo through its
 * category and not as a participating product, and the torta takes part in the 2x1 alone.
 */
const MENU: readonly Platillo[] = [
  { product_id: casa.taco, precio: 100, lugares: { [dosPorUno]: 'plato', [combo]: 'plato' } },
  { product_id: flan, precio: 45.9, lugares: { [dosPorUno]: 'plato' } },
  { product_id: sopa, precio: 66.65, lugares: { [dosPorUno]: 'plato', [combo]: 'plato' } },
  { product_id: casa.agua, precio: 40, lugares: { [combo]: 'bebida' } },
  { product_id: casa.torta, precio: 120, protein_id: casa.pierna, lugares: { [dosPorUno]: 'plato' } },
]

let local: Taqueria
beforeAll(async () => {
  local = await abrirTaqueria()
  const { empresa, centro } = casa
  // The delivery zone is a square from 0 to 2 in both directions, and deliveries go to 1, 1,
  // inside it. The 2x1 takes two participating dishes, the combo one such dish and one drink. The
  // member's balance is large enough to pay the dishes of all the carts.
  await local.servidor.base.ejecutar(`
    update business_settings set delivery_fee = ${ENVIO};
    update branches set delivery_zone = '[{"lat":0,"lng":0},{"lat":0,"lng":2},{"lat":2,"lng":2},{"lat":2,"lng":0}]'
      where id = '${centro}';
    insert into cupones (company_id, codigo, porcentaje) values ('${empresa}', '${CUPON.codigo}', ${CUPON.porcentaje});
    insert into categories (id, company_id, name) values ('${id(33)}', '${empresa}', 'Postres');
    insert into products (id, company_id, category_id, name, price) values
      ('${flan}', '${empresa}', '${id(33)}', 'Flan', 45.9), ('${sopa}', '${empresa}', '${id(33)}', 'Sopa', 66.65);
    insert into promotions (id, company_id, name, promotion_type, price) values
      ('${dosPorUno}', '${empresa}', '2x1', 'discount_cheapest', 0),
      ('${combo}', '${empresa}', 'Combo', 'fixed_price', 99.9);
    insert into promotion_items (company_id, promotion_id, category_id, quantity, must_be_participant) values
      ('${empresa}', '${dosPorUno}', null, 2, true), ('${empresa}', '${combo}', null, 1, true),
      ('${empresa}', '${combo}', '${casa.bebidas}', 1, false);
    insert into product_promotions (company_id, promotion_id, product_id) values
      ('${empresa}', '${dosPorUno}', '${casa.taco}'), ('${empresa}', '${dosPorUno}', '${flan}'),
      ('${empresa}', '${dosPorUno}', '${sopa}'), ('${empresa}', '${dosPorUno}', '${casa.torta}'), ('${empresa}', '${combo}', '${casa.taco}'),
      ('${empresa}', '${combo}', '${sopa}');
    insert into auth.users (id, email) values ('${socia}', 'socia@prueba.test');
    insert into customers (id, company_id, user_id, name, phone) values ('${socia}', '${empresa}', '${socia}', 'Ana', '55');
    insert into club_miembros (customer_id, company_id, codigo) values ('${socia}', '${empresa}', 'CL-0');
    insert into club_movimientos (company_id, customer_id, tipo, monto) values ('${empresa}', '${socia}', 'ajuste', 1000000)`)
})
afterAll(() => local.cerrar())

/** The same numbers in every run, so that a failure can be looked at. */
function dados(semilla: number): (caras: number) => number {
  let estado = semilla
  return (caras) => {
    // `Math.imul` keeps the product within 32 bits and `>>> 0` makes the sum unsigned, so the
    // quotient below is at least 0 and less than 1. With 4 faces the result is thus 0, 1, 2 or 3.
    estado = (Math.imul(estado, 1_664_525) + 1_013_904_223) >>> 0
    return Math.floor((estado / 2 ** 32) * caras)
  }
}

/**
 * Sums of prices such as 45.9 and 66.65 can be off in the last binary digits, and the totals are
 * compared with `toBe`, which forgives nothing.
 */
const cents = (monto: number) => Math.round(monto * 100) / 100

/** The lines as a cashier enters them who makes as many groups of a promotion as the dishes fill, of the dearest ones first. */
function conPromocion(unidades: readonly Platillo[], promocion: string): object[] {
  // `toSorted` gives a new array, so the units can be used again for the other promotion.
  const caros = unidades.toSorted((a, b) => b.precio - a.precio)
  const en = (lugar: 'plato' | 'bebida') => caros.filter((uno) => uno.lugares[promocion] === lugar)
  const [platos, bebidas] = [en('plato'), en('bebida')]
  // For the 2x1 each dish at an odd place is paired with the one before it: 120, 100 and 66.65
  // give one pair of 120 and 100, and the third stays loose. For the combo the dearest dishes meet
  // the dearest drinks until either runs out.
  const grupos =
    promocion === dosPorUno
      ? platos.flatMap((uno, i) => (i % 2 === 1 ? [[platos[i - 1] as Platillo, uno]] : []))
      : platos.slice(0, bebidas.length).map((uno, i) => [uno, bebidas[i] as Platillo])
  // Membership goes by object identity, so each unit has to be an object of its own. If two tacos
  // shared one, grouping the first would drop the second from the loose lines.
  const agrupados = new Set(grupos.flat().map((uno) => uno))
  const sueltos = unidades.filter((uno) => !agrupados.has(uno))
  // Loose dishes carry no promotion. Those of a group share a `promo_grupo`, `g0` for the first,
  // which tells one pair from the next.
  return [
    ...sueltos.map(({ product_id, protein_id }) => ({ product_id, protein_id, quantity: 1 })),
    ...grupos.flatMap((grupo, i) =>
      grupo.map(({ product_id, protein_id }) => ({
        product_id,
        protein_id,
        quantity: 1,
        promo_id: promocion,
        promo_grupo: `g${i}`,
      })),
    ),
  ]
}

test(`${CARRITOS} carts cost the same quoted, ordered, by phone and at the till`, async () => {
  const { servidor } = local
  const servicio = servidor.cliente(servidor.claves.servicio)
  const pedir = async <T>(funcion: string, argumentos: object): Promise<T> => {
    const { data } = await servicio.rpc(funcion, { p_company: casa.empresa, ...argumentos }).throwOnError()
    return data
  }
  // Every choice below comes from this one sequence, so an extra draw, or one in another place,
  // changes all the carts that follow.
  const lanzar = dados(7)
  for (let n = 0; n < CARRITOS; n++) {
    const items = MENU.flatMap((platillo) => {
      // A draw of 0 leaves the dish out. If that happens to all five the cart is skipped, so the
      // number in the title is that of the attempts.
      const quantity = lanzar(4)
      return quantity ? [{ ...platillo, quantity }] : []
    })
    if (items.length === 0) continue
    const [conCupon, conSaldo, aDomicilio] = [lanzar(2) === 1, lanzar(3) === 0, lanzar(2) === 1]
    // The spread inside `Array.from` makes a new object per unit, which `conPromocion` needs to
    // tell equal dishes apart.
    const unidades = items.flatMap(({ quantity, ...uno }) =>
      Array.from({ length: quantity }, () => ({ ...uno })),
    )
    // Places a real order at the till under a new key and returns what is left after the discount.
    // For a delivery this includes the fee, as the quote does.
    const enCaja = async (p_items: object[], mas = {}) => {
      const pedido = await local.llamar<{ total: number; discount_amount: number }>(
        'admin',
        'crear_pedido_local',
        {
          p_branch_id: casa.centro,
          p_tipo: aDomicilio ? 'domicilio' : 'para_llevar',
          p_clave: crypto.randomUUID(),
          p_items,
          ...mas,
        },
      )
      return cents(pedido.total - pedido.discount_amount)
    }
    const lineas = items.map(({ product_id, protein_id, quantity }) => ({ product_id, protein_id, quantity }))
    // The promotions are tried one at a time and never mixed in one order, and the plain lines
    // stand for the case where neither fits.
    const sinCupon = Math.min(
      await enCaja(lineas),
      await enCaja(conPromocion(unidades, dosPorUno)),
      await enCaja(conPromocion(unidades, combo)),
    )
    // The coupon competes with the promotions and does not come on top of them, so it is tried on
    // the plain lines. A single taco of 100 fills no group, and 12.5 percent off makes it 87.5;
    // where a promotion gives less than that, the promotion stays.
    const esperado = conCupon
      ? Math.min(
          sinCupon,
          await enCaja(lineas, { p_descuento: CUPON.porcentaje, p_descuento_tipo: 'percentage' }),
        )
      : sinCupon

    // Goes with the assertions as their message, so that a failure shows the cart.
    const caso = JSON.stringify({ n, conCupon, conSaldo, aDomicilio, lineas })
    const cupon = conCupon ? CUPON.codigo : null
    const order_type = aDomicilio ? 'delivery' : 'pickup'
    const lugar = aDomicilio ? { lat: 1, lng: 1 } : { lat: null, lng: null }
    const cotizado = await pedir<{ total_a_pagar: number }>('cotizar_de_fuera', {
      p_branch: casa.centro,
      p_tipo: order_type,
      p_items: lineas,
      p_cupon: cupon,
      p_lat: lugar.lat,
      p_lng: lugar.lng,
    })
    expect(cotizado.total_a_pagar, caso).toBe(esperado)
    // No price is sent, just the lines, so the database has to find the lowest one by itself. With
    // the balance used, 37.5 remains to be paid for a delivery and 0 for a pickup.
    const pedido = await pedir<{ total_a_pagar: number }>('pedir_en_linea', {
      p_solicitud: {
        solicitud_key: `pedido-${crypto.randomUUID()}`,
        branch: casa.centro,
        order_type,
        address: aDomicilio ? 'Pino 3' : null,
        ...lugar,
        items: lineas,
        cupon,
        usar_saldo: conSaldo,
      },
      p_usuario: socia,
      p_visitante: null,
    })
    // Balance pays the dishes and never the way.
    expect(pedido.total_a_pagar, caso).toBe(conSaldo ? (aDomicilio ? ENVIO : 0) : esperado)
    // Chosen here and not by the database, so that the order can be found again below.
    const order_number = `CC-${crypto.randomUUID().slice(0, 12)}`
    // An order by phone takes no coupon, so it is held against `sinCupon` even in carts that drew
    // one.
    const levantar = (total_mostrado: number) =>
      local.llamar('telefonista', 'levantar_pedido_de_llamada', {
        p_pedido: {
          order_number,
          order_type,
          branch: casa.centro,
          customer_name: 'Ana',
          customer_phone: '5512345678',
          customer_address: 'Pino 3',
          ...lugar,
          payment_method: 'efectivo',
          items: lineas,
          total_mostrado,
        },
      })
    // Nobody pays more than he was told on the phone.
    await expect(levantar(sinCupon - 1), caso).rejects.toMatchObject({ hint: 'total_cambiado' })
    // The same order number is sent twice, first with the exact total and then with one that is
    // too high. Neither is refused, and the row read afterwards must hold the till's price and not
    // the higher one.
    await levantar(sinCupon)
    await levantar(sinCupon + 1)
    const [porTelefono] = await servidor.base.consultar<{ total: number }>(
      'select (total - discount_amount)::float as total from orders where order_number = $1',
      [order_number],
    )
    expect(porTelefono?.total, caso).toBe(sinCupon)
  }
})
