// @vitest-environment happy-dom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { Tarea } from '@/admin/misChecklists/avance.ts'
import type { MiChecklist } from '@/admin/misChecklists/leerMisChecklists.ts'
import { useAsistente } from '@/admin/misChecklists/useAsistente.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { escucharAvisos } from '@/menu/pruebas/mostrar.tsx'

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

const tareas = ['a', 'b'].map(
  (id) => ({ id, title: id, evidence_type: 'none', requires_notes: false, min_photos: 1 }) as Tarea,
)

function abrir(respuesta: (metodo: string) => unknown) {
  fingirBackend({ checklist_task_completions: ({ metodo }) => respuesta(metodo) })
  const avisos = escucharAvisos()
  const onFinal = vi.fn()
  const { result } = renderHook(() =>
    useAsistente({
      abierto: { checklist: { id: 'c' } as MiChecklist, tareas, avances: new Map() },
      usuario: 'u',
      sucursal: 's',
      onFinal,
    }),
  )
  return { result, avisos, onFinal }
}

test('a task that another phone has completed counts as done, with what was said there', async () => {
  const { result, avisos } = abrir((metodo) => {
    if (metodo === 'POST') return Response.json({ code: '23505', message: '' }, { status: 409 })
    if (metodo === 'PATCH') return Response.json({ code: 'PGRST116', message: '' }, { status: 406 })
    return [{ id: 'suya', task_id: 'a', notes: 'Gotea', is_compliant: false, fotos: [] }]
  })
  act(() => result.current.completar())
  await waitFor(() => expect(avisos).toEqual(['Tarea completada']))
  expect(result.current).toMatchObject({ lugar: 1, hechas: 1 })
  act(() => result.current.ir(0))
  expect(result.current.borrador).toMatchObject({ id: 'suya', problema: true })
})

test('a checklist that was ended meanwhile closes, and says so', async () => {
  const { result, avisos, onFinal } = abrir(() =>
    Response.json({ code: '42501', message: '' }, { status: 403 }),
  )
  act(() => result.current.completar())
  await waitFor(() => expect(onFinal).toHaveBeenCalled())
  expect(avisos).toEqual(['Este checklist ya no está pendiente'])
})
