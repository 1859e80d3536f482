/*
 * Checks, against the real list of screens, what each role sees and which groups stand open for an
 * administrator.
 */
import { expect, test } from 'vitest'
import { estaAbierto, sePliegan } from '@/core/marco/navegacion/gruposAbiertos.ts'
import { menuPorRol } from '@/core/marco/navegacion/menuPorRol.ts'

/**
 * What the roles in equipo share, in list order.
 */
const deTodos = ['Reloj Checador', 'Mis checklists', 'Comida y cortesías']

test.each([
  ['mesero', ['Mesas', ...deTodos]],
  ['cajero', ['Caja', ...deTodos]],
  ['cocinero', ['Cocina', ...deTodos]],
  ['encargado', ['Panel Encargado', 'Mesas', ...deTodos]],
  ['repartidor', deTodos],
  ['sin_rol', deTodos],
  ['call_center', ['Call Center']],
  ['inversionista', ['Inversionistas']],
  [null, []],
])('%s sees only the screens of the role, always unfolded', (rol, etiquetas) => {
  const grupos = menuPorRol(rol)
  expect(grupos.flatMap(({ items }) => items.map(({ label }) => label))).toEqual(etiquetas)
  // The longest of these menus, that of encargado, has five entries, well within the limit of 10.
  expect(sePliegan(grupos)).toBe(false)
})

test('the groups of an administrator fold, and the current screen always shows', () => {
  const grupos = menuPorRol('admin')
  // Gives the labels of the open groups, starting from a wide screen with nothing stored; each
  // case overrides only what it tests.
  const abiertos = (cambios: Partial<Parameters<typeof estaAbierto>[1]>) =>
    grupos
      .filter((grupo) =>
        estaAbierto(grupo, {
          ruta: '/pos/dashboard',
          plegables: sePliegan(grupos),
          guardados: {},
          recorridoAbierto: false,
          enTelefono: false,
          ...cambios,
        }),
      )
      .map(({ label }) => label)
  const siempre = ['', 'Operación', 'Ventas y clientes', 'Dinero']
  const todos = [...siempre, 'Compras e insumos', 'Equipo', 'Negocio y ajustes']

  expect(abiertos({})).toEqual(siempre)
  // A stored choice beats the default both ways, but the false for the group without a heading is
  // ignored.
  expect(abiertos({ guardados: { Equipo: true, Dinero: false, '': false } })).toEqual([
    '',
    'Operación',
    'Ventas y clientes',
    'Equipo',
  ])
  // Here the current route wins over a stored false.
  expect(abiertos({ ruta: '/pos/bodega', guardados: { 'Compras e insumos': false } })).toEqual([
    ...siempre,
    'Compras e insumos',
  ])
  expect(abiertos({ enTelefono: true })).toEqual(todos)
  expect(abiertos({ recorridoAbierto: true, guardados: { Dinero: false } })).toEqual(todos)
})
