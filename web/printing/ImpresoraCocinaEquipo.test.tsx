// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { ImpresoraCocinaEquipo } from '@/printing/ImpresoraCocinaEquipo.tsx'
import { impresoraCocina } from '@/printing/impresoraCocina.ts'
import { elegirImpresoraTicket } from '@/printing/impresoraTicket.ts'

test('a till with one printer for all gives it to the kitchen too, once somebody has said so', () => {
  elegirImpresoraTicket('EPSON')
  render(<ImpresoraCocinaEquipo />)
  expect(impresoraCocina()).toBeNull()
  const guardar = screen.getByRole<HTMLButtonElement>('button', { name: 'Guardar en este equipo' })
  fireEvent.click(guardar)
  expect(impresoraCocina()).toBe('EPSON')
  expect(guardar.disabled).toBe(true)
  // The choice was kept, not the printer.
  elegirImpresoraTicket('HP')
  expect(impresoraCocina()).toBe('HP')
})
