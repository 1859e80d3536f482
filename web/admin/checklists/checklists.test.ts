/*
 * Pins down the pure rules behind the checklist and ticket screens, without rendering or a
 * backend. Small builders supply a valid task and a progress entry, and each case overrides just
 * the fields it is about.
 */
import { expect, test } from 'vitest'
import { formaDeTarea, valoresDeTarea } from '@/admin/checklists/configuracion/FormaTarea.ts'
import type { Tarea } from '@/admin/checklists/leerChecklists.ts'
import { type Avance, estaHecha, primeraPendiente } from '@/admin/misChecklists/avance.ts'
import { loQueFalta, nuevoBorrador } from '@/admin/misChecklists/Borrador.ts'
import { cambiosDeTicket } from '@/admin/tickets/cambiosDeTicket.ts'

/**
 * `cambios` is spread last, so a case can override any default, including the photo limits.
 */
const tarea = (cambios: Partial<Tarea>): Tarea => ({
  id: 'a',
  company_id: '',
  template_id: '',
  order_index: 0,
  ...formaDeTarea(null),
  min_photos: 1,
  max_photos: 3,
  ...cambios,
})
/**
 * Needs two photos, so one is too few in the cases below.
 */
const conFotos = tarea({ evidence_type: 'photo_required', min_photos: 2 })
const avance = (fotos: number): Avance => ({ id: 'x', notas: '', problema: false, fotos })

test('a task counts as done once as many of its photos as it needs have arrived', () => {
  const otra = tarea({ id: 'b' })
  const con = (fotos: number) => new Map([['a', avance(fotos)]])
  expect([1, 2].map((fotos) => estaHecha(conFotos, con(fotos)))).toEqual([false, true])
  // With one photo of two, the first task is still pending, hence index 0; a second photo moves it
  // on to index 1.
  expect(primeraPendiente([conFotos, otra], con(1))).toBe(0)
  expect(primeraPendiente([conFotos, otra], con(2))).toBe(1)
  // With nothing pending the answer is 0, the first task, and not -1.
  expect(primeraPendiente([conFotos], con(2))).toBe(0)
})

// Each row is a task, the changes to an empty draft, and the expected message, where null means
// that nothing is lacking. Notes of blanks alone do not describe a problem.
test.each([
  [conFotos, { fotosPrevias: 1 }, 'Se requieren al menos 2 foto(s)'],
  [conFotos, { fotosPrevias: 2 }, null],
  [conFotos, { fotosPrevias: 2, problema: true, notas: '  ' }, 'Escribe qué problema encontraste'],
  [tarea({ requires_notes: true }), {}, 'Las notas son requeridas para esta tarea'],
  [tarea({ requires_notes: true }), { notas: 'Listo' }, null],
  [tarea({ evidence_type: 'text_required' }), {}, null],
])('case %# of what a task still needs', (una, dicho, falta) => {
  expect(loQueFalta(una, { ...nuevoBorrador('x'), ...dicho })).toBe(falta)
})

// A string is the expected complaint, an object the expected stored values. A minimum of '0'
// becomes 1, an empty maximum 3, and '2.9' is cut to 2.
test.each([
  [{ title: ' ' }, 'El título es requerido'],
  [
    { min: '0', max: '' },
    { min_photos: 1, max_photos: 3 },
  ],
  [
    { min: '2.9', max: '2' },
    { min_photos: 2, max_photos: 2 },
  ],
  [{ max: '242424242424' }, { max_photos: 3 }],
  [{ min: '4' }, 'El mínimo de fotos no puede ser mayor que el máximo'],
  // Out of sight, the figures are put right instead.
  [
    { min: '4', evidence_type: 'none' as const },
    { min_photos: 4, max_photos: 4 },
  ],
  [
    { description: '', expected_value: '4 °C' },
    { description: null, expected_value: '4 °C' },
  ],
])('case %# of what is stored of a typed task', (cambios, esperado) => {
  const forma = {
    ...formaDeTarea(null),
    title: 'Lavar',
    evidence_type: 'photo_required' as const,
    ...cambios,
  }
  const { falta, valores } = valoresDeTarea(forma)
  // toMatchObject compares only the fields that a row names.
  if (typeof esperado === 'string') expect(falta).toBe(esperado)
  else expect(valores).toMatchObject(esperado)
})

test('a ticket is closed and escalated by the administrator alone', () => {
  const acciones = (esAdmin: boolean) =>
    (['open', 'in_progress', 'resolved', 'closed', 'escalated'] as const).map((estado) =>
      cambiosDeTicket(estado, esAdmin).map(({ accion }) => accion),
    )
  // One inner list per status, in the order of the array above.
  expect(acciones(false)).toEqual([['Iniciar trabajo'], ['Marcar resuelto'], [], [], []])
  expect(acciones(true)).toEqual([
    ['Iniciar trabajo', 'Escalar'],
    ['Marcar resuelto', 'Escalar'],
    ['Cerrar ticket', 'Escalar'],
    [],
    [],
  ])
})
