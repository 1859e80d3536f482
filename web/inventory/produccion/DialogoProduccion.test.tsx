// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import type { Ingrediente } from '@/inventory/insumos/IngredienteSucursal.ts'
import type { RecetaCompuesta } from '@/inventory/preparados/RecetaCompuesta.ts'
import { DialogoProduccion } from '@/inventory/produccion/DialogoProduccion.tsx'

// Stubbed globals outlive a test unless they are undone, and the mounted dialog would stay in the
// document and be found by later queries.
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

/**
 * A yield_factor of 1 makes the needed amount equal the recipe quantity: 5 × 1 / 1 = 5, which the
 * first stock reading of 5 just covers.
 */
const ajo = { id: 'ajo', name: 'Ajo', unit: 'g', yield_factor: 1 } as Ingrediente
const receta = {
  id: 'salsa',
  yield_quantity: 1,
  result_name: 'Salsa',
  result_unit: 'L',
  result_ingredient_id: 'r',
  result_ingredient: null,
  ingredients: [{ id: 1, ingredient_id: 'ajo', quantity: 5, ingredient: ajo }],
} as unknown as RecetaCompuesta

test('a production without an answer can be sent again, also when it took the whole stock', async () => {
  const claves: unknown[] = []
  fingirBackend({
    health: () => ({}),
    // Reads 5 until a request has been recorded and 0 from then on, so a new reading after the
    // lost answer would disable the button and the second click would do nothing.
    branch_stock: () => [{ ingredient_id: 'ajo', current_stock: claves.length > 0 ? 0 : 5 }],
    produce_compound: ({ cuerpo }) => {
      claves.push((cuerpo as { p_clave: string }).p_clave)
      // The first try is recorded and then ends in a 504; the second one succeeds.
      return claves.length > 1 ? null : new Response('', { status: 504 })
    },
  })
  const cerrar = vi.fn()
  render(
    <QueryClientProvider client={new QueryClient()}>
      <DialogoProduccion
        recipe={receta}
        branchId="centro"
        onProductionComplete={() => {}}
        onCerrar={cerrar}
      />
    </QueryClientProvider>,
  )
  // Matches the idle and the busy label, so the button is found in both states.
  const boton = () => screen.getByRole('button', { name: /Producir|Procesando/ })
  const sePuede = () => waitFor(() => expect(boton()).toHaveProperty('disabled', false))
  await sePuede()
  fireEvent.click(boton())
  await waitFor(() => expect(claves).toHaveLength(1))
  await sePuede()
  // What is read of the stock by now has had the time to arrive.
  await new Promise((listo) => setTimeout(listo, 50))
  fireEvent.click(boton())
  await waitFor(() => expect(cerrar).toHaveBeenCalled())
  // The dialog passes no p_clave itself, so this checks that its sending hook repeats the key on
  // the second try.
  expect(claves[1]).toBe(claves[0])
})
