// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { escucharAvisos, mostrar } from '@/menu/pruebas/mostrar.tsx'
import { DialogoReceta } from '@/menu/recetas/DialogoReceta.tsx'

// Otherwise a rendered dialog, stubbed globals or the spies on avisar would reach into the next
// test.
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

/**
 * The yield makes usable coffee dearer than bought coffee: 100 / 0.8 = 125 per kg.
 */
const cafe = { id: 'cafe', name: 'Café', unit: 'kg', cost_per_unit: 100, yield_factor: 0.8 }

test('a recipe is replaced only after it was read, and as a whole', async () => {
  const guardadas: unknown[] = []
  // Each reading of the recipe waits here until the test answers it, which holds the dialog in its
  // loading state.
  const entregas: ((lineas: unknown) => void)[] = []
  let rechazar = true
  fingirBackend({
    ingredients: () => [cafe],
    product_recipes: () => new Promise((listo) => entregas.push(listo)),
    guardar_receta: ({ cuerpo }) => {
      guardadas.push(cuerpo)
      return rechazar
        ? Response.json({ message: 'Ya no existe.', code: 'P0001' }, { status: 400 })
        : new Response(null, { status: 204 })
    },
  })
  const avisos = escucharAvisos()
  const cerrar = vi.fn()
  mostrar(
    <DialogoReceta
      producto={{ id: 'p', name: 'Café de olla', price: 120 }}
      copiables={[]}
      onGuardada={() => {}}
      onCerrar={cerrar}
    />,
  )
  // The pattern fits the button both at rest, "Guardar Receta", and while it is busy,
  // "Guardando...".
  const guardar = () => fireEvent.click(screen.getByRole('button', { name: /^Guarda/ }))
  guardar()
  await waitFor(() => expect(entregas).toHaveLength(1))
  guardar()
  // Neither click sent anything, before or after the request went out: storing now would replace a
  // recipe nobody has seen.
  expect(guardadas).toEqual([])

  entregas[0]?.([{ ingredient_id: cafe.id, quantity: 0.4 }])
  const cantidad = await screen.findByLabelText('Cantidad de Café')
  fireEvent.change(cantidad, { target: { value: '0.5' } })
  // A second point is not taken, so 0.5 stays. The cost is 0.5 × 125 = 62.50, and (120 − 62.50) /
  // 120 is 47.9 %, shown as 48.
  fireEvent.change(cantidad, { target: { value: '0.5.' } })
  expect(screen.getByText('$62.50')).toBeTruthy()
  expect(screen.getByText('Margen 48 % sobre $120')).toBeTruthy()
  // A lone point may stand in the field while typing but is no number, so saving ends with a
  // notice and no request.
  fireEvent.change(cantidad, { target: { value: '.' } })
  await act(async () => guardar())
  expect(avisos).toEqual([expect.stringContaining('los decimales van con punto')])
  expect(guardadas).toEqual([])
  fireEvent.change(cantidad, { target: { value: '0.5' } })
  guardar()
  await waitFor(() => expect(avisos.at(-1)).toBe('Error: Ya no existe.'))
  // After a refusal the dialog stays open with its lines, so the same recipe can be sent again.
  expect(cerrar).not.toHaveBeenCalled()

  rechazar = false
  guardar()
  await waitFor(() => expect(cerrar).toHaveBeenCalled())
  const linea = (quantity: number) => [{ ingredient_id: cafe.id, quantity }]
  // The typed 0.5 travels with the 0.4 that was read, and the second attempt sends exactly what
  // the first did.
  const receta = { p_product: 'p', p_lineas: linea(0.5), p_leidas: linea(0.4) }
  expect(guardadas).toEqual([receta, receta])
  expect(avisos.at(-1)).toBe('Receta guardada')
})

test('what a colleague has changed meanwhile stays beside what is typed, and is seen before it is stored', async () => {
  const azucar = { id: 'azucar', name: 'Azúcar', unit: 'kg', cost_per_unit: 10, yield_factor: 1 }
  const canela = { id: 'canela', name: 'Canela', unit: 'g', cost_per_unit: 1, yield_factor: 1 }
  let guardada = [
    { ingredient_id: 'cafe', quantity: 0.4 },
    { ingredient_id: 'azucar', quantity: 1 },
  ]
  const enviadas: { p_lineas: unknown; p_leidas: unknown }[] = []
  fingirBackend({
    ingredients: () => [cafe, azucar, canela],
    product_recipes: () => guardada,
    guardar_receta: ({ cuerpo }) => {
      const envio = cuerpo as (typeof enviadas)[number]
      enviadas.push(envio)
      // Plays a backend that stores only if the lines the dialog has read are still the stored
      // ones. The hint sets this refusal apart from the plain one in the test above.
      return JSON.stringify(envio.p_leidas) === JSON.stringify(guardada)
        ? new Response(null, { status: 204 })
        : Response.json({ message: 'No', code: 'P0001', hint: 'cuenta_cambiada' }, { status: 400 })
    },
  })
  const cerrar = vi.fn()
  mostrar(
    <DialogoReceta
      producto={{ id: 'p', name: 'Café de olla', price: 120 }}
      copiables={[]}
      onGuardada={() => {}}
      onCerrar={cerrar}
    />,
  )
  fireEvent.change(await screen.findByLabelText('Cantidad de Café'), { target: { value: '0.5' } })
  // The colleague raises Azúcar from 1 to 2 and adds Canela; Café, which is being edited here,
  // keeps its stored 0.4.
  guardada = [
    { ingredient_id: 'cafe', quantity: 0.4 },
    { ingredient_id: 'azucar', quantity: 2 },
    { ingredient_id: 'canela', quantity: 3 },
  ]
  fireEvent.click(screen.getByRole('button', { name: 'Guardar Receta' }))
  expect((await screen.findByRole('alert')).textContent).toMatch('alguien más')
  expect(cerrar).not.toHaveBeenCalled()
  fireEvent.click(await screen.findByRole('button', { name: 'Guardar Receta' }))
  await waitFor(() => expect(cerrar).toHaveBeenCalled())
  // The merged recipe has the 0.5 typed here, and the colleague's 2 for Azúcar and 3 for Canela.
  expect(enviadas.at(-1)?.p_lineas).toEqual([{ ...guardada[0], quantity: 0.5 }, ...guardada.slice(1)])
})
