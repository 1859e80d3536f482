// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { BarraCambiosPendientes } from '@/ui/BarraCambiosPendientes.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { puedeRecargarse } from '@/ui/usePreguntarAlSalir.ts'

vi.mock('@/ui/confirmar.tsx')

afterEach(cleanup)

const barra = (visible: boolean) => (
  <BarraCambiosPendientes
    visible={visible}
    guardando={false}
    onGuardar={() => {}}
    onDescartar={() => {}}
    error="Escribe la hora"
  />
)

function preguntaAlRecargar(): boolean {
  const evento = new Event('beforeunload', { cancelable: true })
  window.dispatchEvent(evento)
  return evento.defaultPrevented
}

test('only while something is unsaved is the person asked before the page goes', () => {
  const { rerender } = render(barra(false))
  expect([screen.queryByText('Cambios sin guardar'), preguntaAlRecargar()]).toEqual([null, false])
  rerender(barra(true))
  expect(screen.getByRole('alert').textContent).toBe('Escribe la hora')
  expect(preguntaAlRecargar()).toBe(true)
  rerender(barra(false))
  expect(preguntaAlRecargar()).toBe(false)
})

test('whoever agreed to lose the changes for a new version is not asked again by the browser', async () => {
  render(barra(true))
  vi.mocked(confirmar).mockResolvedValue(false)
  expect([await puedeRecargarse(), preguntaAlRecargar()]).toEqual([false, true])
  vi.mocked(confirmar).mockResolvedValue(true)
  expect([await puedeRecargarse(), preguntaAlRecargar()]).toEqual([true, false])
})
