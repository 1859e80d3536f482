// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import type { IngredienteSucursal } from '@/inventory/insumos/IngredienteSucursal.ts'
import { DialogoMovimiento } from '@/inventory/movimientos/DialogoMovimiento.tsx'

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

/** The list behind the dialog is read again after each try, and then lacks what the lost one took. */
function Pantalla({ onCerrar }: { readonly onCerrar: () => void }) {
  // Starts at exactly the quantity the test takes out, and onEnviado drops it to 0 as if the lost
  // request had been carried out.
  const [current_stock, setStock] = useState(5)
  const sal = { id: 'sal', name: 'Sal', unit: 'kg', current_stock } as IngredienteSucursal
  return (
    <DialogoMovimiento
      ingredientes={[sal]}
      branchId="centro"
      onEnviado={() => setStock(0)}
      onCerrar={onCerrar}
    />
  )
}

test('what leaves the stock is sent again after an answer got lost, also when it was all there was', async () => {
  const claves: unknown[] = []
  fingirBackend({
    health: () => ({}),
    apply_stock_movement: ({ cuerpo }) => {
      claves.push((cuerpo as { p_clave: string }).p_clave)
      // The first request gets a 504, which leaves open whether the movement was made; the second
      // one succeeds.
      return claves.length > 1 ? null : new Response('', { status: 504 })
    },
  })
  const cerrar = vi.fn()
  render(<Pantalla onCerrar={cerrar} />)
  fireEvent.click(screen.getByLabelText('Ingrediente'))
  fireEvent.change(screen.getByLabelText('Buscar'), { target: { value: 'sal' } })
  fireEvent.keyDown(screen.getByLabelText('Buscar'), { key: 'Enter' })
  fireEvent.keyDown(screen.getByLabelText('Tipo de Movimiento'), { key: 'Enter' })
  // The options appear only after the key press has opened the list, hence the awaited lookup.
  fireEvent.keyDown(await screen.findByRole('option', { name: 'Salida' }), { key: 'Enter' })
  fireEvent.change(screen.getByLabelText('Cantidad'), { target: { value: '5' } })

  const registrar = () => fireEvent.click(screen.getByRole('button', { name: 'Registrar' }))
  registrar()
  await waitFor(() => expect(claves).toHaveLength(1))
  // Waiting for 0 kg matters: only then does the second click meet a stock of 0 against a quantity
  // of 5, which would otherwise be refused as insufficient.
  await screen.findByText('Sal (0 kg)')
  registrar()
  await waitFor(() => expect(cerrar).toHaveBeenCalled())
  // The repeat has to carry the key of the first try, since that is what marks both as one
  // movement.
  expect(claves[1]).toBe(claves[0])
})
