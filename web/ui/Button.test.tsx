// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { Button } from '@/ui/Button.tsx'

test('a button that rests for a moment says so, and hears a press that ends after it', () => {
  render(<Button aria-disabled>Enviar</Button>)
  const boton = screen.getByText('Enviar')
  expect(boton.getAttribute('aria-disabled')).toBe('true')
  expect(boton.className).not.toContain('aria-disabled:pointer-events-none')
})

test('a button whose work still runs keeps the focus, and sends its form once', () => {
  const enviar = vi.fn()
  const formulario = (ocupado: boolean) => (
    <form onSubmit={enviar}>
      <Button type="submit" ocupado={ocupado}>
        Guardar
      </Button>
    </form>
  )
  const { rerender } = render(formulario(false))
  const boton = screen.getByText<HTMLButtonElement>('Guardar')
  act(() => boton.focus())
  fireEvent.click(boton)
  rerender(formulario(true))
  fireEvent.click(boton)
  expect(enviar).toHaveBeenCalledOnce()
  // A browser takes the focus from what is disabled; it tells nobody in a test.
  expect(boton.disabled).toBe(false)
  // A question that the work asks takes the focus, and gives it back.
  act(() => boton.blur())
  expect(boton.disabled).toBe(false)
})
