// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { marcarSinConexion } from '@/core/conexion/conexion.ts'
import { useComandasInterrumpidas } from '@/pos/sincronizacion/useComandasInterrumpidas.ts'
import { anotarRondaImpresa } from '@/printing/estacion/rondasDeEsteEquipo.ts'
import { avisar } from '@/ui/avisos.tsx'

/**
 * The factory given to `vi.mock` runs while the imports load, before an ordinary constant of this
 * module would exist; `vi.hoisted` creates the spy early enough.
 */
const { imprimir } = vi.hoisted(() => ({ imprimir: vi.fn(async (_: object) => ({ ok: true })) }))
vi.mock('@/printing/imprimirComanda.ts', () => ({ imprimirComanda: imprimir }))

test('a till that comes back from a power cut without network prints what may be missing once, marked', async () => {
  const ronda = (batch_id: string, haceMinutos: number) => ({
    tipo: 'agregar_ronda',
    estado: 'pendiente',
    payload: {
      batch_id,
      table_number: 5,
      creado_en: new Date(Date.now() - haceMinutos * 60_000).toISOString(),
      items: [{ id: batch_id, quantity: 1, nombre: batch_id, notes: null }],
    },
  })
  anotarRondaImpresa('en papel')
  // Only 'taco' and 'flan' qualify: 60 minutes is past the limit of 15, and 'en papel' was noted
  // as printed above.
  const ops = [ronda('de hace rato', 60), ronda('en papel', 2), ronda('taco', 1), ronda('flan', 1)]
  const gestor = { cola: { ops, cargar: async () => {} } } as never
  const error = vi.spyOn(avisar, 'error').mockImplementation(() => {})
  // One print succeeds and the next fails, which is why exactly one error is expected at the end.
  imprimir.mockResolvedValueOnce({ ok: true }).mockResolvedValueOnce({ ok: false })
  marcarSinConexion()
  renderHook(() => useComandasInterrumpidas(gestor))
  await vi.waitFor(() => expect(error).toHaveBeenCalled())
  // A second mount stands for the effect running again; the ids already tried are held by the
  // module, not the hook.
  renderHook(() => useComandasInterrumpidas(gestor))
  // Gives that second run time to print, should it wrongly do so.
  await new Promise((seguir) => setTimeout(seguir, 10))
  const marcada = (nombre: string) => ({ items: [{ nombre }], nota: expect.stringContaining('repetida') })
  expect(imprimir.mock.calls).toMatchObject([[marcada('taco')], [marcada('flan')]])
  expect(error).toHaveBeenCalledTimes(1)
})
