// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import type { Cliente } from '@/ordering/clientes/Cliente.ts'
import { DialogoEditarCliente } from '@/ordering/clientes/DialogoEditarCliente.tsx'

afterEach(cleanup)

test('a note that is saved leaves alone the number that the customer has changed meanwhile', async () => {
  const escritos: unknown[] = []
  fingirBackend({
    // Keeps the body of each write to the customers table, to be compared whole at the end.
    customers({ cuerpo }) {
      escritos.push(cuerpo)
      return { id: 'ana' }
    },
  })
  // The phone here is what the dialog was opened with, and may be old by the time of saving.
  const ana = { id: 'ana', name: 'Ana', phone: '5512345678', notes: null, user_id: 'u' } as Cliente
  const onCerrar = vi.fn()
  render(<DialogoEditarCliente cliente={ana} onCambio={() => {}} onCerrar={onCerrar} />)
  fireEvent.change(screen.getByLabelText('Notas (opcional)'), { target: { value: 'Sin cebolla' } })
  fireEvent.click(screen.getByRole('button', { name: 'Guardar' }))
  await waitFor(() => expect(onCerrar).toHaveBeenCalled())
  // Exactly one write with only the note: a body that also carried the phone would put the old
  // number back.
  expect(escritos).toEqual([{ notes: 'Sin cebolla' }])
})
