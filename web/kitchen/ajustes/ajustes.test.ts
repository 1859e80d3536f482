/*
 * Checks the pure rules behind the kitchen settings: choosing and counting a dish's areas, the
 * colour thresholds, the wording of elapsed time, and what an area needs before it is saved. No
 * case touches the backend or renders a component.
 */
import { describe, expect, test } from 'vitest'
import { tiempoSinSenal } from '@/kitchen/ajustes/tiempoSinSenal.ts'
import { leerMinutos, validarTiempos } from '@/kitchen/ajustes/tiemposCocina.ts'
import { validarArea } from '@/kitchen/areas/AreaCocina.ts'
import { contarPorArea } from '@/kitchen/areas/useAreasCocina.ts'
import { alternarSeleccion, NO_VA, seleccionDePlatillo } from '@/menu/areas/areasDePlatillo.ts'

describe('the areas of a dish', () => {
  // The areas of the branch at hand. "lejos" is left out on purpose and plays an area of another
  // branch.
  const deAqui = new Set(['parrilla', 'barra'])
  const platillo = (
    work_area_id: string | null,
    areas_extra: string[] | null = null,
    no_va_a_cocina = false,
  ) => ({
    work_area_id,
    areas_extra,
    no_va_a_cocina,
  })

  test('are those of the branch; the mark that nobody makes it counts without them', () => {
    expect(seleccionDePlatillo(platillo('lejos', ['barra'], true), deAqui)).toEqual(['barra'])
    expect(seleccionDePlatillo(platillo('lejos', null, true), deAqui)).toEqual([NO_VA])
    expect(seleccionDePlatillo(platillo('lejos'), deAqui)).toEqual([])
  })

  test('are chosen one by one, or none', () => {
    // Walks through each kind of toggle: add, add a second, remove, replace all areas with NO_VA,
    // replace NO_VA with an area, and switch NO_VA off again.
    const pasos = ['parrilla', 'barra', 'parrilla', NO_VA, 'parrilla', NO_VA, NO_VA]
    const vistas: string[][] = []
    // Each step starts from the selection the step before it gave, and every selection is kept for
    // the comparison below. The fallback satisfies the type, as at() may return undefined.
    pasos.reduce<string[]>((seleccion, elegida) => {
      vistas.push(alternarSeleccion(seleccion, elegida))
      return vistas.at(-1) ?? []
    }, [])
    expect(vistas).toEqual([
      ['parrilla'],
      ['parrilla', 'barra'],
      ['barra'],
      [NO_VA],
      ['parrilla'],
      [NO_VA],
      [],
    ])
  })

  test('count every mention', () => {
    // "barra" is the main area of two dishes, and "parrilla" an extra one of the first. The dish
    // without an area adds no entry.
    expect(contarPorArea([platillo('barra', ['parrilla']), platillo('barra'), platillo(null)])).toEqual(
      new Map([
        ['barra', 2],
        ['parrilla', 1],
      ]),
    )
  })
})

// Minutes are rounded before they are checked: 10.4 and 10.6 become 10 and 11, so red is still
// above yellow. Text that is no number becomes 0 and counts as not written.
test.each([
  ['10', '15', null],
  ['120', '180', null],
  ['10.4', '10.6', null],
  ['0', '15', 'Escribe los dos tiempos'],
  ['10', 'x', 'Escribe los dos tiempos'],
  ['121', '150', 'El amarillo va de 1 a 120 minutos'],
  ['30', '181', 'El rojo no puede pasar de 180 minutos'],
  ['10', '10', 'El rojo debe ser mayor que el amarillo'],
])('yellow at %s and red at %s: %s', (amarillo, rojo, falta) => {
  expect(validarTiempos({ amarillo: leerMinutos(amarillo), rojo: leerMinutos(rojo) })).toBe(falta)
})

// The rows sit at the edges of rounding: 0.5 minutes rounds up to 1, and 90 minutes are 1.5 hours,
// which reads as 2.
test.each([
  [0.4, 'hace un momento'],
  [0.5, 'hace 1 min'],
  [59.4, 'hace 59 min'],
  [90, 'hace 2 h'],
  [2_880, 'hace 2 días'],
])('%d minutes ago reads "%s"', (minutos, texto) => {
  expect(tiempoSinSenal(new Date(0).toISOString(), minutos * 60_000)).toBe(texto)
})

test('an area needs a name and a PIN of its own', () => {
  const otras = [{ pin_code: '1111' }]
  const validar = (name: string, pin_code: string) => validarArea({ name, pin_code, is_active: true }, otras)
  expect([validar(' ', '2222'), validar('Barra', ' ')]).toEqual(Array(2).fill('Nombre y PIN son requeridos'))
  expect(validar('Barra', '1111')).toBe('Este PIN ya está en uso por otra área')
  // Too short, a letter among digits, and no digits at all.
  expect(['12', '12a4', 'grill'].map((pin) => validar('Barra', pin))).toEqual(
    Array(3).fill('El PIN lleva de 4 a 10 números'),
  )
  expect(validar('Barra', '1111 ')).toBeNull()
})
