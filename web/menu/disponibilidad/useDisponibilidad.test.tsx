// @vitest-environment happy-dom
import { cleanup, fireEvent, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import type { Producto } from '@/menu/carta/leerCarta.ts'
import { useDisponibilidad } from '@/menu/disponibilidad/useDisponibilidad.ts'
import { escucharAvisos, mostrar } from '@/menu/pruebas/mostrar.tsx'

/**
 * The product is off in its own field and in two branches, so switching it on has to change both
 * values. The cast leaves out the fields that the hook does not read.
 */
const agua = { id: 'agua', name: 'Agua', available: false, no_disponible_en: ['norte', 'centro'] } as Producto

function Interruptor({ onCambio }: { readonly onCambio: (cambios: object) => void }) {
  const { cambiando, cambiarDisponibilidadSucursal } = useDisponibilidad({
    mostrar: async (_, cambios) => onCambio(cambios),
    recargar: () => {},
  })
  return (
    <button
      type="button"
      disabled={cambiando.has(agua.id)}
      onClick={() => cambiarDisponibilidadSucursal(agua, true)}
    >
      Agua
    </button>
  )
}

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test.each([
  {
    // Differs from the ['norte'] shown at first, which proves that the list in the answer replaces
    // the guess.
    respuesta: () => ['norte', 'sur'],
    queda: { no_disponible_en: ['norte', 'sur'] },
    aviso: 'Agua disponible en Centro',
  },
  {
    respuesta: () => Response.json({ message: 'No se dejó', code: 'P0001' }, { status: 400 }),
    queda: { available: false, no_disponible_en: ['norte', 'centro'] },
    aviso: 'No se pudo cambiar: No se dejó',
  },
])('the switch shows its effect at once, and then: $aviso', async ({ respuesta, queda, aviso }) => {
  const pedidas = fingirBackend({ cambiar_disponibilidad_sucursal: respuesta })
  const avisos = escucharAvisos()
  const mostrados: unknown[] = []
  mostrar(<Interruptor onCambio={(cambios) => mostrados.push(cambios)} />)
  fireEvent.click(screen.getByRole('button'))
  // The first click has put the id into `cambiando` and disabled the button, so this one must add
  // neither a shown change nor a request.
  fireEvent.click(screen.getByRole('button'))
  expect(mostrados).toEqual([{ available: true, no_disponible_en: ['norte'] }])
  await waitFor(() => expect(avisos).toEqual([aviso]))
  // The hook awaits its last `mostrar` before it gives notice, so once the notice is there this
  // entry is final.
  expect(mostrados.at(-1)).toEqual(queda)
  expect(pedidas).toEqual(['cambiar_disponibilidad_sucursal'])
})
