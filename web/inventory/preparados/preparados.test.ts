/*
 * Checks the arithmetic and the failure paths of preparations and of their production. The cost
 * and production tests call plain functions with small numbers. The saving and stock tests replace
 * `fetch` through `fingirTablas`, so the real client code runs up to the network, and the
 * replacement is undone after each test.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { Ingrediente } from '@/inventory/insumos/IngredienteSucursal.ts'
import { leerIngredientesSucursal } from '@/inventory/insumos/leerIngredientesSucursal.ts'
import { CONVERSION } from '@/inventory/preparados/ClaseDePreparado.ts'
import { guardarPreparado } from '@/inventory/preparados/guardarPreparado.ts'
import { leerPreparado, preparadoVacio } from '@/inventory/preparados/Preparado.ts'
import { lotesDe, planearProduccion } from '@/inventory/produccion/Produccion.ts'

afterEach(() => vi.unstubAllGlobals())

/**
 * The null cost stands for an ingredient without a known price, which counts as 0.
 */
const ingredientes = [
  { id: 'mayonesa', cost_per_unit: 0.08 },
  { id: 'chipotle', cost_per_unit: null },
]
const renglon = (ingredient_id: string | null, cantidad: string) => ({
  clave: crypto.randomUUID(),
  ingredient_id,
  cantidad,
})
/**
 * Only the first two lines count: the third has a quantity but no ingredient, the fourth an
 * ingredient but no quantity. Neither stops the form from being read.
 */
const forma = {
  ...preparadoVacio(),
  nombre: 'Aderezo',
  rinde: '500',
  renglones: [renglon('mayonesa', '400'), renglon('chipotle', '100'), renglon(null, '3'), renglon('x', '')],
}

test('a preparation costs what its components cost, shared out over what it yields', () => {
  // 400 × 0.08 + 100 × 0 = 32, and 32 / 500 = 0.064 for one unit of the result.
  expect(leerPreparado(forma, ingredientes, CONVERSION.falta)).toMatchObject({
    rinde: 500,
    costo: 0.064,
    componentes: [
      { ingredient_id: 'mayonesa', quantity: 400 },
      { ingredient_id: 'chipotle', quantity: 100 },
    ],
  })
  // Each change spoils one thing in a valid form. A quantity of 0 leaves no components, while
  // "1,500" is refused as a number before components are counted.
  const faltas = [
    { nombre: ' ' },
    { renglones: [renglon('mayonesa', '0')] },
    { rinde: '0' },
    { renglones: [renglon('mayonesa', '1,500')] },
  ].map((cambios) => leerPreparado({ ...forma, ...cambios }, ingredientes, CONVERSION.falta))
  expect(faltas).toEqual([
    CONVERSION.falta.sinNombre,
    CONVERSION.falta.sinComponentes,
    CONVERSION.falta.sinRinde,
    expect.stringContaining('punto'),
  ])
})

/** Answers writes by table, and lists them. */
function fingirTablas(respuestas: Record<string, () => Response>): string[] {
  const escritas: string[] = []
  vi.stubGlobal('fetch', async (destino: RequestInfo | URL, { method = 'GET' }: RequestInit = {}) => {
    const url = new URL(String(destino))
    // The key is the method and the last part of the path, as in "POST guardar_preparado".
    const acto = `${method} ${url.pathname.split('/').at(-1)}`
    escritas.push(acto)
    // A request without a prepared answer succeeds with no content, so a test names only what
    // should fail.
    return respuestas[acto]?.() ?? new Response(null, { status: 204 })
  })
  return escritas
}

test('a preparation that was refused says which part of it was', async () => {
  const escrito = leerPreparado(forma, ingredientes, CONVERSION.falta)
  if (typeof escrito === 'string') throw new Error(escrito)
  const guardar = async (nuevo: boolean, hint?: string) => {
    const rechazo = () => Response.json({ code: '42501', message: 'No', hint }, { status: 403 })
    // Only whether `leido` is null decides between the messages for creating and for updating.
    const leido = nuevo ? null : { ...escrito, notas: null }
    const actos = fingirTablas(hint ? { 'POST guardar_preparado': rechazo } : {})
    const falla = await guardarPreparado(CONVERSION, { id: 'p', resultado: 'r', leido }, escrito)
    expect(actos).toEqual(['POST guardar_preparado'])
    return falla?.mensaje
  }
  expect(await guardar(true, 'resultado')).toBe('Error al crear ingrediente resultante')
  // A hint without a case of its own falls to the general message.
  expect(await guardar(false, 'preparado')).toBe('Error al actualizar conversión')
  expect(await guardar(false, 'componentes')).toBe('Error al guardar ingredientes de entrada')
  expect(await guardar(true)).toBeUndefined()
})

test('a stock that cannot be read is an error and no 0', async () => {
  // The ingredients do arrive, with a stock of their own, so the rejection can come only from the
  // branch's stock.
  fingirTablas({
    'GET ingredients': () => Response.json([{ id: 'sal', current_stock: 5 }]),
    'GET branch_stock': () => Response.json({ code: '57014', message: 'timeout' }, { status: 500 }),
  })
  await expect(leerIngredientesSucursal('centro')).rejects.toMatchObject({ code: '57014' })
})

test('a production takes the waste too, and what is just enough is enough', () => {
  const componente = (id: string, quantity: number, yield_factor: number) => ({
    id: 1,
    ingredient_id: id,
    quantity,
    ingredient: { id, yield_factor } as Ingrediente,
  })
  // Three batches need 3 / 0.8 = 3.75 of "ajo". For "sal", 0.1 × 3 is slightly above 0.3 in
  // floating point, so an exact comparison would call 0.3 too little.
  const receta = {
    yield_quantity: 0.1,
    ingredients: [componente('ajo', 1, 0.8), componente('sal', 0.1, 1)],
  }
  const planear = (lotes: number, sal: number) =>
    planearProduccion(
      receta,
      lotes,
      new Map([
        ['ajo', 3.75],
        ['sal', sal],
      ]),
    )
  expect(planear(3, 0.3)).toMatchObject({
    hecho: 0.3,
    alcanza: true,
    consumos: [
      { usado: 3, necesario: 3.75 },
      { usado: 0.3, necesario: 0.3 },
    ],
  })
  // The tolerance for rounding must not hide a real shortage, even one of 0.0001.
  expect(planear(3, 0.2999).alcanza).toBe(false)
  // Batches are whole and at least one: "2.7" is cut to 2, and text that gives no positive number
  // becomes 1.
  expect(['2.7', '0', '-3', '', 'x'].map(lotesDe)).toEqual([2, 1, 1, 1, 1])
})
