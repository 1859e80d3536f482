/*
 * Tests `revisarSellos` with made-up scripts: one list that passes, then a list for each kind of
 * fault.
 */
import { expect, test } from 'vitest'
import { revisarSellos } from './sellos.ts'

/**
 * The version is what stands before the first underscore, so `4_d.sql` and `4_e.sql` both get 4
 * and clash. All share one `registro`, because scripts are compared only within the same one.
 */
const guion = (archivo: string, huella: string) => ({
  archivo,
  huella,
  registro: 'migrations',
  version: archivo.slice(0, archivo.indexOf('_')),
  texto: '',
})

test('released scripts neither change nor go, and new ones come after them', () => {
  const sellos = { '1_a.sql': 'a', '3_c.sql': 'c' }
  const [una, dos, tres, cuatro] = [
    guion('1_a.sql', 'a'),
    guion('2_b.sql', 'b'),
    guion('3_c.sql', 'c'),
    guion('4_d.sql', 'd'),
  ]
  expect(revisarSellos(sellos, [una, tres, cuatro])).toEqual({ faltas: [], nuevos: { '4_d.sql': 'd' } })
  expect(revisarSellos(sellos, [una, guion('3_c.sql', 'otra')]).faltas).toEqual([
    expect.stringContaining('3_c.sql has changed'),
  ])
  expect(revisarSellos(sellos, [una]).faltas).toEqual([expect.stringContaining('3_c.sql is missing')])
  // Script 2 has no seal but sorts before the sealed 3, which is the fault expected here.
  expect(revisarSellos(sellos, [una, dos, tres]).faltas).toEqual([
    expect.stringContaining('2_b.sql would come before'),
  ])
  expect(revisarSellos(sellos, [una, tres, cuatro, guion('4_e.sql', 'e')]).faltas).toEqual([
    expect.stringContaining('4_e.sql has the number of 4_d.sql'),
  ])
})
