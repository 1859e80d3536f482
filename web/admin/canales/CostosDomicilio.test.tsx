// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { CostosDomicilio } from '@/admin/canales/CostosDomicilio.tsx'
import type { AjustesPedidos } from '@/admin/configuracion/AjustesPedidos.ts'

afterEach(cleanup)

test('a new branch has no fee until somebody names one, and a typed zero makes delivery free', () => {
  const guardar = vi.fn()
  const ajustes = { delivery_fee: 0, delivery_min_order: 0, envio_gratis: false } as AjustesPedidos
  render(
    <MemoryRouter>
      <CostosDomicilio
        ajustes={ajustes}
        guardarAjustesSucursal={guardar}
        guardando={null}
        error={null}
        seAnuncia
      />
    </MemoryRouter>,
  )
  const escribir = (campo: string, value: string) =>
    fireEvent.change(screen.getByLabelText(campo), { target: { value } })
  const guardado = () => {
    fireEvent.click(screen.getByRole('button', { name: 'Guardar' }))
    return guardar.mock.lastCall
  }
  expect(screen.getByLabelText<HTMLInputElement>('Costo de envío').value).toBe('')
  expect(screen.queryByRole('button', { name: 'Guardar' })).toBeNull()
  escribir('Pedido mínimo', '150')
  expect(guardado()).toEqual([{ delivery_min_order: 150 }, 'domicilio', 'Costos de domicilio guardados'])
  escribir('Costo de envío', '0')
  expect(guardado()).toEqual([
    { delivery_min_order: 150, envio_gratis: true },
    'domicilio',
    'Guardado: tu sitio anunciará envío gratis',
  ])
})
