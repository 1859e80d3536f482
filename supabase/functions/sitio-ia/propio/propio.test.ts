import { expect, test } from 'vitest'
import { planDeEtapas } from '../planDeEtapas.ts'
import { estiloPara } from './estiloPara.ts'
import { menuDeRenglones } from './menuDeRenglones.ts'

test('a menu is read line by line: titles, dishes with their prices, and what explains them', () => {
  const renglones = [
    'Taquería La Lumbre',
    'TACOS',
    'Al pastor ........ $28',
    'con piña, cebolla y cilantro',
    '* SUADERO $ 32.5 MXN',
    '|~ 7',
    'Bebidas',
    'Agua de jamaica 1/2 litro 35',
    'Botella de la casa — 1,250.00 pesos',
    'Refresco 600 ml $25',
    'Caguama 2 150',
  ]
  const leido = menuDeRenglones(renglones.map((texto, i) => ({ texto, certeza: i === 4 ? 60 : 95 })))
  expect(
    leido.map(({ nombre, platillos }) => [
      nombre,
      ...platillos.map((p) => [p.nombre, p.precio, p.descripcion, p.confianza]),
    ]),
  ).toEqual([
    ['Tacos', ['Al pastor', 28, 'con piña, cebolla y cilantro', 'alta'], ['Suadero', 32.5, '', 'media']],
    [
      'Bebidas',
      ['Agua de jamaica 1/2 litro', 35, '', 'alta'],
      ['Botella de la casa', 1250, '', 'alta'],
      ['Refresco 600 ml', 25, '', 'alta'],
      ['Caguama 2', 150, '', 'alta'],
    ],
  ])
  expect(menuDeRenglones([{ texto: 'Solo un letrero', certeza: 99 }])).toEqual([])
})

test.each([
  ['iipi', [2, 1, 1]],
  ['iiiiiii', [3, 3, 1]],
  ['piiii', [1, 3, 1]],
  ['', []],
])('the menu files %s are read in parts of %o', (archivos, partes) => {
  const lista = [...archivos].map((c, i) => ({
    ruta: `${i}`,
    tipo: 'menu' as const,
    mime: c === 'p' ? 'application/pdf' : 'image/jpeg',
    nombre: '',
  }))
  const { menu } = planDeEtapas([{ ruta: 'x', tipo: 'foto', mime: 'image/png', nombre: '' }, ...lista])
  expect(menu.partes.map((parte) => parte.archivos.length)).toEqual(partes)
})

test.each([
  ['Sushi y ramen', 'minimal'],
  ['Hamburguesas y alitas', 'urbano'],
  ['Café y pan', 'casual'],
  ['Tacos al pastor', 'tradicional'],
  ['', 'moderno'],
])('%s looks %s', (cocina, estilo) => {
  expect(estiloPara({ nombre: 'x', ciudad: '', platillos: [], cocina }).estilo).toBe(estilo)
})
