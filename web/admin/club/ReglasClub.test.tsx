// @vitest-environment happy-dom
import { cleanup, fireEvent, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ReglasClub } from '@/admin/club/ReglasClub.tsx'
import { type ReglasGuardadas, reglasLejanas } from '@/admin/club/ReglasGuardadas.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { escucharAvisos, mostrar } from '@/menu/pruebas/mostrar.tsx'

/**
 * The stored state that both tests start from: the club is off, and the double days are Wednesday
 * and Thursday, counted from Monday as 1.
 */
const reglas: ReglasGuardadas = {
  company_id: 'c',
  activo: false,
  pct_base: 5,
  pct_dias: 10,
  dias_dobles: [3, 4],
  pct_oro: 7,
  pct_oro_dias: 12,
  umbral_oro: 5000,
  ventana_oro_dias: 60,
  minimo_uso: 50,
  vigencia_dias: 90,
  bono_bienvenida: 50,
  bono_compra_min: 200,
  cumple_multiplicador: 3,
}

// Without a current company the rules are not read, and the component would go on showing that it
// loads.
beforeEach(() => fijarEmpresaActual({ id: 'c', branding: {} } as Empresa))
// The company is shared module state, so it is reset along with the page and the fakes, lest one
// test reach into the next.
afterEach(() => {
  cleanup()
  fijarEmpresaActual(null)
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('the switch stores nothing but itself, and the rules that are being typed wait for their button', async () => {
  const enviadas: unknown[] = []
  fingirBackend({
    club_config: () => [reglas],
    club_guardar_config: ({ cuerpo }) => {
      enviadas.push((cuerpo as { p: unknown }).p)
      return null
    },
  })
  const avisos = escucharAvisos()
  mostrar(<ReglasClub />)
  const bono = await screen.findByLabelText('Bono')
  // The edits come before the switch on purpose: they must neither travel with it nor get lost by
  // it.
  fireEvent.change(bono, { target: { value: '' } })
  fireEvent.click(screen.getByRole('button', { name: 'Mié' }))
  fireEvent.click(screen.getByRole('button', { name: 'Lun' }))
  fireEvent.click(screen.getByRole('switch', { name: 'Club encendido' }))
  // The first save has to be back, since its result becomes the stored state that the next one is
  // compared with.
  await waitFor(() => expect(avisos).toEqual(['Club encendido']))
  fireEvent.click(screen.getByRole('button', { name: 'Guardar' }))
  await waitFor(() => expect(avisos).toEqual(['Club encendido', 'Reglas del Club guardadas']))
  // Taking 3 out of [3, 4] and adding 1 gives [1, 4] in order, and the emptied bonus counts as 0.
  // The second call leaves activo out because it is stored by then.
  expect(enviadas).toEqual([{ activo: true }, { bono_bienvenida: 0, dias_dobles: [1, 4] }])
  expect(screen.queryByText('Cambios sin guardar')).toBeNull()
})

test('a rule with a digit too many is asked about before guests earn by it', () => {
  const lejanas = (cambios: Partial<ReglasGuardadas>) => reglasLejanas({ ...reglas, ...cambios }, reglas)
  // A rate of 50 for 5 and a threshold of 500 for 5000 are listed; a bonus set to 0 and a gold
  // rate of 10 for 7 are not.
  expect(lejanas({ pct_base: 50, bono_bienvenida: 0, pct_oro: 10, umbral_oro: 500 })).toEqual([
    'Días normales: 50 %, antes 5 %',
    'Compra para ser Oro (90 días): $500, antes $5,000',
  ])
})
