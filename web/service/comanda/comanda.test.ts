/*
 * Checks the rules behind the waiter's order with plain data and nothing rendered: how a round is
 * composed and worded for the kitchen, which order it joins, and how the menu is sorted, searched
 * and laid out. The fixtures below use names as ids, so expectations can be read without looking
 * anything up. Functions that change a round return a new one, which lets a test try several
 * changes on the same `ronda`.
 */
import { describe, expect, test } from 'vitest'
import type { CopiaMenu } from '@/core/local/menuGuardado.ts'
import type { ProductoCatalogo } from '@/pos/catalogo/ProductoCatalogo.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { destinoDeRonda } from '@/pos/cuentas/destinoDeRonda.ts'
import { buscarEnMenu, prepararBusqueda } from '@/service/comanda/buscarEnMenu.ts'
import { lineaParaEnviar } from '@/service/comanda/enviarRonda.ts'
import { totalRonda } from '@/service/comanda/LineaComanda.ts'
import {
  agregarALaRonda,
  agregarPromocionALaRonda,
  anotarLinea,
  quitarLinea,
  quitarUno,
  type Ronda,
} from '@/service/comanda/ronda.ts'
import {
  etiquetaPrecioProducto,
  seccionesPorCategoria,
  seccionMasPedidos,
} from '@/service/comanda/seccionesDelMenu.ts'
import { filasEntre, seccionALaVista, ubicarSecciones } from '@/service/comanda/ubicarSecciones.ts'

/**
 * The category `c` is the one that the menu tests name, and the cast stands for the fields that no
 * test here reads.
 */
const platillo = (name: string, price = 100, datos: Partial<ProductoCatalogo> = {}) =>
  ({ id: name, name, price, description: null, category_id: 'c', ...datos }) as ProductoCatalogo
const proteina = (name: string, price: number) => ({ id: name, product_id: 'Gringa', name, price })
const pastor = proteina('Pastor', 82)
/**
 * The base price is below both proteins and the cheaper protein comes second, so taking the base
 * price or simply the first protein would show up as 70 or 95 instead of 82.
 */
const gringa = platillo('Gringa', 70, { proteins: [proteina('Res', 95), pastor] })

/**
 * Writes each line as one string; a missing protein or an empty note leaves no gap.
 */
const renglones = (ronda: Ronda) =>
  ronda.map(({ product, quantity, notes, protein }) =>
    [quantity, product.name, protein?.name, notes].filter(Boolean).join(' '),
  )

describe('the round', () => {
  test('presses of a dish that is made alike add up', () => {
    const taco = platillo('Taco')
    let ronda = agregarALaRonda([], taco, null, '')
    ronda = agregarALaRonda(ronda, taco, null, 'sin cebolla')
    ronda = agregarALaRonda(ronda, taco, null, '')
    ronda = agregarALaRonda(ronda, gringa, pastor, '')
    expect(renglones(ronda)).toEqual(['2 Taco', '1 Taco sin cebolla', '1 Gringa Pastor'])
    // 2 × 100 for the plain tacos, 100 for the noted one and 82 for the Pastor: 382.
    expect(totalRonda(ronda)).toBe(382)

    // Noted afterwards, a line stays what it is.
    const igualada = anotarLinea(ronda, ronda[0]?.id ?? '', 'sin cebolla')
    // Both taco lines now read alike and still stay apart. Notes change with every letter, so
    // joining equal lines here could take away the line that is being written on.
    expect(renglones(igualada)).toEqual(['2 Taco sin cebolla', '1 Taco sin cebolla', '1 Gringa Pastor'])
    // The piece comes off the last line of that dish, though the first has two; at zero the line
    // goes.
    expect(renglones(quitarUno(ronda, 'Taco'))).toEqual(['2 Taco', '1 Gringa Pastor'])
  })

  test('a promotion frees the first of the cheapest dishes, and goes as a whole', () => {
    const tres = [platillo('A', 120), platillo('B', 80), platillo('C', 80)]
    const promocion = { id: 'p', name: '3x2', price: null, promotion_type: 'discount_cheapest' }
    // A plain B is there first, so the round holds that dish twice: once by itself and once in the
    // promotion. The words and the choices are matched to the three dishes by position, and C has
    // neither.
    const ronda = agregarPromocionALaRonda(
      agregarALaRonda([], platillo('B', 80), null, ''),
      promocion,
      tres,
      ['', 'Res'],
      [{}, { piezas: [{ product_id: 'a' }] }],
    )
    // The plain B is at 0 and A at 1, so index 2 is the promotion's B, the second dish, for which
    // the pieces were given.
    expect(ronda.map(lineaParaEnviar)[2]?.armado).toEqual([{ product_id: 'a' }])
    // 80 for the plain B, 120 for A, nothing for the promotion's B and 80 for C. B and C tie as
    // cheapest, and the earlier one is free.
    expect(totalRonda(ronda)).toBe(280)
    expect(ronda.map(lineaParaEnviar).map(({ nombre, notes }) => [nombre, notes])).toEqual([
      ['B', null],
      ['A (3x2)', 'Promoción: 3x2'],
      ['B (GRATIS - 3x2)', 'Promoción: 3x2 | Res'],
      ['C (3x2)', 'Promoción: 3x2'],
    ])
    // Removing A alone takes B and C of the same promotion along.
    expect(renglones(quitarLinea(ronda, ronda[1]?.id ?? ''))).toEqual(['1 B'])
    // The button of the dish takes back the dish, not the promotion's.
    expect(quitarUno(ronda, 'B')).toHaveLength(3)
    // The first press takes the plain B; the second finds only the promotion's and changes
    // nothing.
    expect(quitarUno(quitarUno(ronda, 'B'), 'B')).toHaveLength(3)
  })

  test('the kitchen reads the protein and the note', () => {
    const [linea] = agregarALaRonda([], gringa, pastor, 'sin piña')
    expect(linea && lineaParaEnviar(linea)).toMatchObject({
      notes: 'Pastor · sin piña',
      protein_id: 'Pastor',
      unit_price: 82,
      nombre: 'Gringa (Pastor)',
    })
  })
})

describe('a round for an order that was open when the waiter began', () => {
  const pedido = (id: string, table_id = '3') => ({ id, table_id }) as PedidoAbierto
  // Unless a test says otherwise, all open orders are at the waiter's table. The order seen at the
  // start is `suyo`, which may since have received the id `alla`.
  const ver = (
    pedidos: readonly PedidoAbierto[],
    { avisado = false, deLaMesa = pedidos, mesaId = '3' as string | null } = {},
  ) =>
    destinoDeRonda({
      mesaId,
      vistos: ['suyo'],
      idsNuevos: { suyo: 'alla' },
      pedidos,
      deLaMesa,
      avisado,
    })

  // Another order stands first in the list, so the right one has to be found by its id and not by
  // its place.
  test.each(['suyo', 'alla'])('goes there, under the id that it has now: %s', (id) => {
    expect(ver([pedido('otro'), pedido(id)])).toEqual({ tipo: 'pedido', pedido: pedido(id) })
  })

  test('never lands on the bill of the next guests, and begins another only once the waiter knows', () => {
    expect(ver([])).toEqual({ tipo: 'cerrado', conOtraCuenta: false, mudado: null })
    expect(ver([], { avisado: true })).toEqual({ tipo: 'nuevo' })
    // Where other guests have a bill at the table, having told the waiter does not open the way to
    // a new order.
    for (const avisado of [false, true]) {
      expect(ver([pedido('otro')], { avisado })).toMatchObject({ tipo: 'cerrado', conOtraCuenta: true })
    }
    // They were moved: their bill is another table's, and only somebody can tell whom the round is for.
    const alla = pedido('suyo', '8')
    expect(ver([alla], { deLaMesa: [] })).toMatchObject({ tipo: 'cerrado', mudado: alla })
    expect(ver([alla], { deLaMesa: [], avisado: true })).toEqual({ tipo: 'nuevo' })
    // A delivery that has left is still open, and takes nothing more.
    expect(ver([alla], { deLaMesa: [], mesaId: null })).toMatchObject({ tipo: 'pedido' })
    expect(ver([alla], { deLaMesa: [], mesaId: null, avisado: true })).toEqual({ tipo: 'nuevo' })
    // What leaves the restaurant shares a bill with nobody.
    expect(ver([pedido('otro')], { avisado: true, deLaMesa: [] })).toEqual({ tipo: 'nuevo' })
  })
})

describe('the menu', () => {
  test('what is ordered most stands first, where enough of it is still sold', () => {
    // Sorting by character codes would put Ábaco and Ñora behind Zumo.
    const carta = ['Ñora', 'Nopal', 'Zumo', 'Ábaco'].map((name) => platillo(name))
    // No dish belongs to `vacia`, and a category without dishes gives no section.
    const categorias = [{ id: 'vacia' }, { id: 'c' }] as CopiaMenu['categorias']
    const [unica, ...otras] = seccionesPorCategoria(categorias, carta)
    expect(unica?.productos.map(({ name }) => name)).toEqual(['Ábaco', 'Nopal', 'Ñora', 'Zumo'])
    expect(otras).toEqual([])
    // One of the three is no longer sold, and the two that remain are too few for a section; in
    // the next line three are enough.
    expect(seccionMasPedidos(['Zumo', 'ya no', 'Nopal'], carta)).toBeNull()
    expect(seccionMasPedidos(['Zumo', 'Nopal', 'Ñora'], carta)?.productos).toHaveLength(3)
  })

  test('a dish with several proteins costs at least the cheapest', () => {
    expect(etiquetaPrecioProducto(gringa)).toBe('Desde $82.00')
    // With a single protein the price is exact, so "Desde" falls away, and the dish's own 70 is
    // not shown.
    expect(etiquetaPrecioProducto(platillo('Flan', 70, { proteins: [pastor] }))).toBe('$82.00')
  })

  test('the search finds every word, the name first, and asks for no accents', () => {
    const carta = [
      platillo('Asado de pollo'),
      platillo('Caldo', 100, { description: 'De pollo asado' }),
      platillo('Pollo asado'),
      platillo('Piña'),
    ]
    const buscables = prepararBusqueda([...carta, gringa], [{ id: 'c', name: 'Del comal' }])
    const buscar = (texto: string) => buscarEnMenu(buscables, texto)?.map(({ name }) => name)
    // The search answers null when there are no words, which `?.` turns into undefined; an empty
    // list would mean that nothing was found.
    expect(buscar('  ')).toBeUndefined()
    // Fewer points come first: "Pollo asado" has 0, "Asado de pollo" 2 because its name begins
    // otherwise, and "Caldo" 3 because the words are only in its description.
    expect(buscar('pollo ASADO')).toEqual(['Pollo asado', 'Asado de pollo', 'Caldo'])
    expect(buscar('pina')).toEqual(['Piña'])
    // One word comes from the category and the other from a protein; neither is in the name.
    expect(buscar('comal res')).toEqual(['Gringa'])
  })

  test('of a long list only what is in sight is drawn', () => {
    // Only the number of dishes matters here: 3 in two columns fill 2 rows, and 40 fill 20.
    const [una, otra] = ubicarSecciones([{ productos: [1, 2, 3] }, { productos: Array(40) }], 2)
    if (!una || !otra) throw new Error('two sections')
    // A title of 2.5, and rows of 4.75.
    expect([una.filas, otra.desde, otra.filas]).toEqual([2, 12, 20])
    // The first section ends at 12, above the window, so its range is empty.
    expect(filasEntre(una, 30, 60)).toEqual([2, 2])
    // Its rows begin at 12 + 2.5 = 14.5. The window from 30 to 60 lies 3.3 to 9.6 rows further
    // down, rounded outwards to 3 and 10.
    expect(filasEntre(otra, 30, 60)).toEqual([3, 10])
    expect(seccionALaVista([una, otra], 8.9)).toBe(una.seccion)
    // The second section begins at 12 but counts as in sight from 9, a little before its title
    // reaches the top.
    expect(seccionALaVista([una, otra], 9)).toBe(otra.seccion)
  })
})
