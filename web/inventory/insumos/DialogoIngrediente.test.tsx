// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { DialogoIngrediente } from '@/inventory/insumos/DialogoIngrediente.tsx'

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

// Plays two submits of one form. The first creates the ingredient but gets a 504 for its stock;
// the second meets a 409 for the ingredient, goes on through PATCH and sends the stock again.
test('an initial stock without an answer is sent again from the same form, as the same one', async () => {
  const claves: unknown[] = []
  let creado = false
  fingirBackend({
    health: () => ({}),
    ingredients: ({ metodo }) => {
      if (metodo === 'PATCH') return { id: 'sal' }
      // Only the first insert goes in; a later one is answered as a duplicate, as a table with a
      // unique id would.
      const respuesta = creado ? Response.json({ code: '23505', message: '' }, { status: 409 }) : null
      creado = true
      return respuesta
    },
    branch_stock: () => null,
    fijar_stock: ({ cuerpo }) => {
      claves.push((cuerpo as { p_clave: string }).p_clave)
      return claves.length > 1 ? null : new Response('', { status: 504 })
    },
  })
  const cerrar = vi.fn()
  render(
    <DialogoIngrediente
      ingrediente={null}
      proveedores={[]}
      branchId="centro"
      onGuardado={() => {}}
      onCerrar={cerrar}
    />,
  )
  const guardar = () => fireEvent.click(screen.getByRole('button', { name: 'Guardar' }))
  fireEvent.change(screen.getByLabelText('Nombre *'), { target: { value: 'Sal' } })
  fireEvent.change(screen.getByLabelText('Stock Inicial (Bruto)'), { target: { value: '10' } })
  guardar()
  await waitFor(() => expect(claves).toHaveLength(1))
  // Waits for the first submit to end, since a click on a disabled button would not send the form.
  await waitFor(() =>
    expect(screen.getByRole('button', { name: 'Guardar' })).toHaveProperty('disabled', false),
  )
  expect(cerrar).not.toHaveBeenCalled()
  guardar()
  await waitFor(() => expect(cerrar).toHaveBeenCalled())
  // The equal key marks the second request as a repeat, not as another 10 on top.
  expect(claves[1]).toBe(claves[0])
})
