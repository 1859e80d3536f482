/*
 * Checks the console's pure helpers without rendering anything: amounts, the filters kept in the
 * address, the text of a change in the trail, and the current navigation entry.
 */
import { expect, test } from 'vitest'
import { conFiltro, leerFiltros } from '@/platform/console/filtrosEmpresas.ts'
import { detallar } from '@/platform/console/ListaBitacora.tsx'
import { monedaPlataforma, montosPorMoneda } from '@/platform/console/monedaPlataforma.ts'
import { esActual } from '@/platform/console/navPlataforma.ts'

test('amounts are whole, each in its own currency', () => {
  expect(monedaPlataforma(1234.6)).toBe('$1,235')
  expect(monedaPlataforma(null)).toBe('$0')
  // 'pesos' is no three-letter code, so Intl throws and the fallback writes the plain number with
  // the name behind it.
  expect(monedaPlataforma(1234.6, 'pesos')).toBe('1,235 pesos')
  // Intl may put a no-break space between code and amount; \s matches it too, so the comparison
  // holds with an ordinary one.
  expect(montosPorMoneda({ MXN: 10, COP: 2000 }).replace(/\s/g, ' ')).toBe('$10 · COP 2,000')
  expect(montosPorMoneda({})).toBe('—')
})

test('any filter but the page leads back to the first one, and nonsense in an address does no harm', () => {
  const consulta = new URLSearchParams('q=taco&orden=gmv&p=3')
  expect(conFiltro(consulta, 'p', '4').toString()).toBe('q=taco&orden=gmv&p=4')
  expect(conFiltro(consulta, 'orden', 'nombre').toString()).toBe('q=taco&orden=nombre')
  expect(conFiltro(consulta, 'q', '').toString()).toBe('orden=gmv')
  // Each value fails in its own way: -1 is not above 0, x is no known order, 2027-99-01 has the
  // right shape but does not parse, and ayer lacks the shape.
  expect(leerFiltros(new URLSearchParams('p=-1&orden=x&desde=2027-99-01&hasta=ayer'))).toEqual({
    q: '',
    desde: '',
    hasta: '',
    orden: 'recientes',
    p: 0,
  })
})

test('the trail tells a change only when it knows both sides', () => {
  expect(detallar({ antes: 'a', despues: 'b', motivo: 'Lo pidió' })).toBe('a → b · “Lo pidió”')
  expect(detallar({ antes: 'a' })).toBe('')
  expect(detallar(null)).toBe('')
})

test('the summary is chosen on its own address alone, the list on its restaurants’ too', () => {
  const casos: [entrada: string, ruta: string, actual: boolean][] = [
    ['/plataforma', '/plataforma', true],
    ['/plataforma', '/plataforma/', true],
    ['/plataforma', '/plataforma/empresas', false],
    ['/plataforma/empresas', '/plataforma/empresas/1', true],
  ]
  // The path is passed as the message, so a failing case names itself.
  for (const [entrada, ruta, actual] of casos) expect(esActual(entrada, ruta), ruta).toBe(actual)
})
