// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import type { EstadoOnboarding } from '@/platform/onboarding/EstadoOnboarding.ts'
import { guardarNegocio } from '@/platform/onboarding/guardarNegocio.ts'
import { pasoSiguiente } from '@/platform/onboarding/pasosOnboarding.ts'
import { useBorradorPaso } from '@/platform/onboarding/useBorradorPaso.ts'

// The draft hook takes its storage key from the current company when it mounts; without one it has
// no key and stores nothing.
beforeEach(() => fijarEmpresaActual({ id: 'cafe' } as never))
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
  // A draft left in the tab would be restored by the next mount of the same step.
  sessionStorage.clear()
  fijarEmpresaActual(null)
})

test('the wizard goes on after the last step that was recorded', () => {
  // Undefined and 'otro' are not found, so -1 + 1 gives the first step; 'equipo' is at 3 and gives
  // 4; 'listo' is at 4, and as nothing stands at 5 the fallback repeats it.
  expect([undefined, 'otro', 'negocio', 'equipo', 'listo'].map(pasoSiguiente)).toEqual([
    'negocio',
    'negocio',
    'sucursal',
    'listo',
    'listo',
  ])
})

test('what is typed outlives a reload until the step is saved, without what must not be stored', () => {
  // Each call mounts the hook anew, so as after a reload nothing but sessionStorage links one form
  // to the next.
  const abrir = () =>
    renderHook(() =>
      useBorradorPaso('equipo', () => ({ nombre: '', clave: 'nueva' }), {
        guardar: ({ nombre }) => nombre,
        // A third value for the field that is not stored tells a restored form from an empty one
        // ('nueva') and from the typed one ('secreta').
        restaurar: (nombre) => ({ nombre, clave: 'otra' }),
      }),
    ).result
  const clave = 'tavrix-cafe-onboarding-borrador-equipo'
  const antes = abrir()
  // A form that nobody has touched would come back in place of what was stored since.
  expect(sessionStorage.getItem(clave)).toBeNull()
  act(() => antes.current.setValor({ nombre: 'Ana', clave: 'secreta' }))
  expect(sessionStorage.getItem(clave)).toBe('"Ana"')

  const despues = abrir()
  expect(despues.current).toMatchObject({ valor: { nombre: 'Ana', clave: 'otra' }, restaurado: true })
  act(() => despues.current.limpiar())
  // Once ended, the draft must not come back through a late change, or the saved step would open
  // with it.
  act(() => despues.current.setValor({ nombre: 'Eva', clave: '' }))
  expect(sessionStorage.getItem(clave)).toBeNull()
})

test('the business is stored in its row where the backend lacks the function', async () => {
  const estado = { company_id: 'cafe', contact: { tiktok: '@cafe', city: 'León', phone: '1' } }
  // The contact that is stored is merged with the typed one: tiktok stays, phone is replaced, and
  // the empty city removes 'León'.
  const juntos = { tiktok: '@cafe', phone: '2' }
  const guardar = () =>
    guardarNegocio(estado as EstadoOnboarding, { nombre: 'Café', contacto: { phone: '2', city: '' } })
  const rechazar = (code: string, message: string) => () => Response.json({ code, message }, { status: 400 })

  const filas: unknown[] = []
  fingirBackend({
    update_company_profile: rechazar('PGRST202', 'Could not find it'),
    companies: ({ cuerpo }) => filas.push(cuerpo),
  })
  expect(await guardar()).toEqual({ nombre: 'Café', contact: juntos })
  expect(filas).toEqual([{ name: 'Café', contact: juntos }])

  // A refusal by the function itself must reach the user; writing the row directly is the way out
  // for PGRST202, where PostgREST finds no such function.
  const pedidas = fingirBackend({ update_company_profile: rechazar('P0001', 'No tienes permiso para esto') })
  await expect(guardar()).rejects.toMatchObject({ message: 'No tienes permiso para esto' })
  expect(pedidas).toEqual(['update_company_profile'])
})
