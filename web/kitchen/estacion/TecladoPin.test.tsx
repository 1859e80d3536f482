// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { TecladoPin } from '@/kitchen/estacion/TecladoPin.tsx'

test('a PIN that is typed right after a wrong one counts by itself', async () => {
  const validar = vi.fn(async (pin: string) => pin === '4444')
  render(<TecladoPin titulo="PIN" subtitulo="" validar={validar} />)
  const teclado = screen.getByRole('group')
  const teclear = (pin: string) => {
    for (const key of [...pin, 'Enter']) fireEvent.keyDown(teclado, { key })
  }
  teclear('9999')
  await screen.findByText('PIN incorrecto')
  teclear('4444')
  expect(validar.mock.calls).toEqual([['9999'], ['4444']])
})
