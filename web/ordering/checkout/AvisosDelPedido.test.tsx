// @vitest-environment happy-dom
import { cleanup, render } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { EstadoDeApertura } from '@/ordering/checkout/AvisosDelPedido.tsx'
import type { FormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'

afterEach(cleanup)

test.each([
  [true, 'Horario: 13:00–22:00', 'Abierto ahora· Horario: 13:00–22:00'],
  [false, 'Horario: 13:00–22:00', 'Cerrado en este momento· Horario: 13:00–22:00'],
  [false, 'Hoy viernes no abrimos', 'Hoy viernes no abrimos'],
  [false, 'Pedidos en línea no disponibles', 'Pedidos en línea no disponibles'],
])('open: %s, "%s" is said once', (open, label, texto) => {
  const formulario = { ajustes: {}, horario: { open, label }, sucursales: { estado: 'lista' } }
  const { container } = render(<EstadoDeApertura formulario={formulario as FormularioCheckout} />)
  expect(container.textContent).toBe(texto)
})
