/*
 * Checks the search against the real task list rather than samples, so a change to a label, its
 * extra words or the order of the list can fail here.
 */
import { expect, test } from 'vitest'
import { coincideBusqueda } from '@/core/marco/buscador/coincideBusqueda.ts'
import { tareasPorRol } from '@/core/marco/buscador/tareasBuscador.ts'

// Words match as parts of words: "ia" finds the site texts through "historia". The double space in
// the first case must not count as a word.
test.each([
  ['corte de  caja', ['Cortes de caja']],
  ['NOMINA', ['Nómina', 'Registrar pagos reales de nómina']],
  ['día cerrar', ['Cerrar un día o cambiar horario']],
  ['sitio ia', ['Crear el sitio web con IA', 'Textos del sitio: nosotros, privacidad, preguntas']],
  ['corte de pelo', []],
])('"%s" finds the tasks that hold every word', (busqueda, esperadas) => {
  const halladas = tareasPorRol('admin').filter(({ label, palabras }) =>
    coincideBusqueda(`${label} ${palabras}`, busqueda),
  )
  expect(halladas.map(({ label }) => label)).toEqual(esperadas)
})

test('what only the owner may change is no task of others', () => {
  // 34 tasks less the 5 marked soloAdmin leave 29.
  expect(tareasPorRol('admin')).toHaveLength(34)
  expect(tareasPorRol('co_admin')).toHaveLength(29)
  expect(tareasPorRol('cajero')).toEqual([])
})
