// @vitest-environment happy-dom
import { cleanup, fireEvent, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import type { Carta, Producto } from '@/menu/carta/leerCarta.ts'
import { EditorProducto } from '@/menu/editor/EditorProducto.tsx'
import { escucharAvisos, mostrar } from '@/menu/pruebas/mostrar.tsx'
import { confirmar } from '@/ui/confirmar.tsx'

// A test that gives `confirmar` no answer gets no consent from it, so a price that raises the
// question is not saved.
vi.mock('@/ui/confirmar.tsx')

/**
 * Has the form of a UUID because `revisarProducto` turns away a category that is not one.
 */
const categoria = '00000000-0000-4000-8000-000000000001'
const tacos: Producto = {
  id: '00000000-0000-4000-8000-000000000002',
  name: 'Tacos',
  price: 90,
  category_id: categoria,
  available: true,
  no_disponible_en: [],
  areas_extra: null,
  company_id: 'c',
  description: null,
  etiqueta: null,
  image_url: null,
  internal_only: false,
  is_featured: false,
  no_va_a_cocina: false,
  participates_in_promos: true,
  price_before: null,
  slug: 'tacos',
  work_area_id: null,
}
/**
 * Tacos starts out in the promotion Martes, so one click on that switch takes it out, while for a
 * new product the same click puts it in.
 */
const carta: Carta = {
  categorias: [{ id: categoria, name: 'Platos', display_order: 0, icon: null, company_id: 'c' }],
  productos: [tacos],
  estaciones: [],
  insumos: [],
  promociones: [{ id: 'martes', name: 'Martes', promotion_type: 'fixed_price', ranuras: [] }],
  participaciones: [{ company_id: 'c', product_id: tacos.id, promotion_id: 'martes' }],
  proteinas: [],
  recetas: [],
}

interface Escritura {
  readonly que: string
  readonly cuerpo: unknown
}

/** The backend stores everything except what `rechazar` names; `proteinas` is its answer to the question for them. */
function abrirEditor(
  producto: Producto | null,
  { proteinas = async (): Promise<unknown> => [], rechazar = '' } = {},
) {
  const escrituras: Escritura[] = []
  // Makes the handler for one table or function. A GET is answered with the proteins and not
  // noted, so `escrituras` holds writes only, in the order in which they arrive.
  const anotar = (tabla: string, fila: unknown) => (peticion: { metodo: string; cuerpo: unknown }) => {
    const que = `${peticion.metodo} ${tabla}`
    if (peticion.metodo === 'GET') return proteinas()
    escrituras.push({ que, cuerpo: peticion.cuerpo })
    // `rechazar` is compared with method and table together, as in 'DELETE product_promotions', so
    // other writes to that table still succeed. A refused write has been noted by then.
    return que === rechazar ? Response.json({ message: 'No se dejó', code: 'P0001' }, { status: 400 }) : fila
  }
  fingirBackend({
    health: () => ({}),
    products: anotar('products', { id: tacos.id }),
    product_promotions: anotar('product_promotions', []),
    product_proteins: anotar('product_proteins', []),
    guardar_proteinas: anotar('guardar_proteinas', null),
  })
  const avisos = escucharAvisos()
  const cerrar = vi.fn()
  mostrar(
    <EditorProducto
      producto={producto}
      carta={carta}
      onGuardado={() => {}}
      onEliminar={async () => {}}
      onReceta={() => {}}
      onCerrar={cerrar}
    />,
  )
  return { escrituras, avisos, cerrar }
}

const escribir = (campo: string, texto: string) =>
  fireEvent.change(screen.getByLabelText(campo), { target: { value: texto } })
/**
 * The pattern fits both 'Guardar' and 'Guardando…', so the button is found even while a save runs.
 */
const guardar = () => fireEvent.click(screen.getByRole('button', { name: /^Guarda/ }))

afterEach(() => {
  cleanup()
  // The current company is shared by the whole module, and one test sets it; left in place, it
  // would change how later tests read prices.
  fijarEmpresaActual(null)
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('what is saved without a name waits for one, with the cursor there', () => {
  const { escrituras } = abrirEditor(tacos)
  // A lone space counts as no name, since the check trims it.
  escribir('Nombre', ' ')
  guardar()
  expect(document.activeElement).toBe(screen.getByLabelText('Nombre'))
  expect(escrituras).toEqual([])
})

test('saved before its proteins are known, a product keeps them and its price', async () => {
  // The promise never settles, so the proteins stay unknown for the whole test. The save must go
  // on without them and send neither a price nor a protein.
  const { escrituras, cerrar } = abrirEditor(tacos, { proteinas: () => new Promise(() => {}) })
  escribir('Nombre', 'Tacos dorados')
  guardar()
  await waitFor(() => expect(cerrar).toHaveBeenCalled())
  expect(escrituras).toEqual([{ que: 'PATCH products', cuerpo: { name: 'Tacos dorados' } }])
})

test('only what the form changed is sent: two people may be at one product', async () => {
  // With Pollo removed and Queso switched on, 149 and 79 remain, and the lower one becomes the
  // price of the dish. Res was not touched, so it must not appear in what is sent.
  const guardadas = [
    { id: 'res', name: 'Res', price: 149, is_active: true },
    { id: 'pollo', name: 'Pollo', price: 99, is_active: true },
    { id: 'queso', name: 'Queso', price: 79, is_active: false },
  ]
  const { escrituras, cerrar } = abrirEditor(tacos, { proteinas: async () => guardadas })
  fireEvent.click(await screen.findByRole('button', { name: 'Quitar Pollo' }))
  fireEvent.click(screen.getByRole('switch', { name: 'Queso disponible' }))
  guardar()
  await waitFor(() => expect(cerrar).toHaveBeenCalled())
  expect(escrituras).toEqual([
    { que: 'PATCH products', cuerpo: { price: 79 } },
    {
      que: 'POST guardar_proteinas',
      cuerpo: { p_product: tacos.id, p_cambios: [{ id: 'queso', is_active: true }], p_quitadas: ['pollo'] },
    },
  ])
})

test('a protein that is typed again has the new price and stays the same, whether or not it was taken out first', async () => {
  const guardadas = [
    { id: 'res', name: 'Res', price: 99, is_active: true },
    { id: 'camaron', name: 'Camarón', price: 95, is_active: true },
  ]
  const { escrituras, cerrar } = abrirEditor(tacos, { proteinas: async () => guardadas })
  const agregar = (nombre: string, precio: string) => {
    fireEvent.change(screen.getByLabelText('Proteína'), { target: { value: nombre } })
    fireEvent.change(screen.getByPlaceholderText('149'), { target: { value: precio } })
    fireEvent.click(screen.getByRole('button', { name: 'Agregar' }))
  }
  fireEvent.click(await screen.findByRole('button', { name: 'Quitar Res' }))
  // Res was taken out just before, so its id can only come from the stored list that the editor
  // hands to `conProteina`.
  agregar('Res', '105')
  // Typed without its accent and capital, it still has to match the stored Camarón, and the stored
  // name stays.
  agregar('camaron', '110')
  expect(screen.getAllByRole('switch', { name: /^(Res|Camarón) disponible$/ })).toHaveLength(2)
  guardar()
  await waitFor(() => expect(cerrar).toHaveBeenCalled())
  // The proteins are written after the product, whose price changes here too, so theirs is the
  // last write.
  expect(escrituras.at(-1)?.cuerpo).toEqual({
    p_product: tacos.id,
    p_cambios: [
      { id: 'camaron', price: 110 },
      { id: 'res', price: 105 },
    ],
    p_quitadas: [],
  })
})

test('a protein that was typed and not added is saved with the product', async () => {
  const { escrituras, avisos, cerrar } = abrirEditor(tacos)
  // Waiting for the field matters: it is not there until the proteins have been read.
  fireEvent.change(await screen.findByLabelText('Proteína'), { target: { value: 'Camarón' } })
  guardar()
  // Can be checked without waiting, because the half-typed protein is refused before the save
  // reaches its first await.
  expect(avisos).toEqual(['Faltan datos: Escribe el nombre de la proteína y su precio.'])

  fireEvent.change(screen.getByPlaceholderText('149'), { target: { value: '120' } })
  guardar()
  await waitFor(() => expect(cerrar).toHaveBeenCalled())
  // The only protein costs 120, so that becomes the price of the dish. Its id is made in the form,
  // hence any string will do.
  expect(escrituras.slice(0, 2)).toEqual([
    { que: 'PATCH products', cuerpo: { price: 120 } },
    {
      que: 'POST guardar_proteinas',
      cuerpo: expect.objectContaining({
        p_cambios: [{ id: expect.any(String), name: 'Camarón', price: 120, is_active: true }],
      }),
    },
  ])
})

test('a price that lacks its thousands, or is far from what the dish has cost, is sold only where it is meant', async () => {
  // In this locale the dot groups thousands, so '45.000' is read as 45000.
  fijarEmpresaActual({ locale: 'es-CO', currency: 'COP' } as Empresa)
  const { escrituras, cerrar } = abrirEditor({ ...tacos, price: 120 })
  await screen.findByLabelText('Proteína')
  // The dish and the protein being typed each have a field of this name; the first in the page is
  // the dish's.
  const [precio] = screen.getAllByRole('textbox', { name: 'Precio' }) as [HTMLElement]
  // A bag costs so little.
  for (const [vez, escrito] of ['70', '45.000'].entries()) {
    fireEvent.change(precio, { target: { value: escrito } })
    guardar()
    // The count grows by one a round: '70' asks the first question and '45.000', far from the
    // earlier 120, the second.
    await waitFor(() => expect(confirmar).toHaveBeenCalledTimes(vez + 1))
    // The button has this exact name again only after the refusal has unlocked the form. Without
    // the wait, the next press could meet a disabled button.
    await screen.findByRole('button', { name: 'Guardar' })
  }
  expect(escrituras).toEqual([])
  // The field still holds '45.000' from the last round, so the same press now goes through.
  vi.mocked(confirmar).mockResolvedValue(true)
  guardar()
  await waitFor(() => expect(cerrar).toHaveBeenCalled())
  expect(escrituras[0]).toEqual({ que: 'PATCH products', cuerpo: { price: 45000 } })
})

test('people hear of proteins that cannot be stored', async () => {
  const { avisos } = abrirEditor(tacos, {
    proteinas: async () => [{ id: 'res', name: 'Res', price: 149, is_active: true }],
    rechazar: 'POST guardar_proteinas',
  })
  fireEvent.click(await screen.findByRole('switch', { name: 'Res disponible' }))
  guardar()
  // The product's own write succeeded, so its success is told first and the failure of the
  // proteins comes as a second notice.
  await waitFor(() => expect(avisos).toHaveLength(2))
  expect(avisos).toEqual([
    'Producto actualizado: Tacos quedó guardado.',
    'No se guardaron las proteínas: Ábrelo de nuevo y revísalas. No se dejó',
  ])
})

test('a promotion that the product could not leave is no success', async () => {
  const { avisos, cerrar } = abrirEditor(tacos, { rechazar: 'DELETE product_promotions' })
  fireEvent.click(screen.getByRole('switch', { name: 'Martes' }))
  guardar()
  await waitFor(() => expect(avisos).toEqual(['Error: No se dejó']))
  // The form stays open with what was typed, so that the save can be tried again.
  expect(cerrar).not.toHaveBeenCalled()
})

test('a new product that is saved again after a failure is still one product', async () => {
  // The product's row is accepted and only its promotion is refused, which leaves a stored product
  // behind a failed save.
  const { escrituras, avisos } = abrirEditor(null, { rechazar: 'POST product_promotions' })
  escribir('Nombre', 'Pozole')
  guardar()
  // A new product has no proteins to wait for, so a missing price is noticed at once.
  expect(avisos[0]).toMatch('Falta el precio')
  expect(escrituras).toEqual([])

  const [precio] = screen.getAllByRole('textbox', { name: 'Precio' })
  if (precio) fireEvent.change(precio, { target: { value: '120' } })
  fireEvent.click(screen.getByRole('switch', { name: 'Martes' }))
  guardar()
  // A second press while the first still runs.
  guardar()
  await waitFor(() => expect(avisos[1]).toMatch('No se dejó'))
  await screen.findByRole('button', { name: 'Guardar' })
  guardar()
  // Two tries of two writes each: the product, then its promotion. The extra press during the
  // first try must add none.
  await waitFor(() => expect(escrituras).toHaveLength(4))
  const ids = escrituras.flatMap(({ que, cuerpo }) =>
    que === 'POST products' ? (cuerpo as { id: string }).id : [],
  )
  expect(ids).toHaveLength(2)
  // The id is made when the form opens and not at each save, so the second try names the same
  // product.
  expect(new Set(ids).size).toBe(1)
})
