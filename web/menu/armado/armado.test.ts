/*
 * Checks the pure functions of the choice with two rules, three rolls and one drink, and with two
 * options for each.
 */
import { expect, test } from 'vitest'
import { cambiarEleccion, eleccionArmado, estadoArmado, textoArmado } from '@/menu/armado/Armado.ts'

const rollos = { category_id: 'r', nombre: 'Rollos', cantidad: 3, orden: 1, productos: null }
const bebida = { category_id: 'b', nombre: 'Bebida', cantidad: 1, orden: 2, productos: null }
const reglas = [rollos, bebida]
/**
 * Each pair is a name and its category; the name serves as `clave` and `product_id` too, so a
 * choice can be written as `{ A: 2 }`.
 */
const opciones = [
  ['A', 'r'],
  ['B', 'r'],
  ['C', 'b'],
  ['D', 'b'],
].map(([nombre = '', category_id = '']) => ({
  clave: nombre,
  product_id: nombre,
  nombre,
  category_id,
  no_disponible_en: [],
}))

test('a complete choice reads as the kitchen needs it', () => {
  const eleccion = { A: 2, B: 1, C: 1 }
  // Asked for are 3 + 1 = 4, and chosen are 2 + 1 + 1 = 4.
  expect(estadoArmado({ reglas, opciones }, eleccion)).toEqual({ total: 4, elegidos: 4, completo: true })
  // The drink has run out meanwhile.
  expect(estadoArmado({ reglas, opciones: opciones.slice(0, 2) }, eleccion).completo).toBe(false)
  expect(textoArmado(reglas, opciones, eleccion)).toBe('Rollos: A, A, B · Bebida: C')
  expect(eleccionArmado(opciones, eleccion)).toHaveLength(4)
  // Without rules 0 of 0 are chosen, which must not pass for complete.
  expect(estadoArmado({ reglas: [], opciones: [] }, {}).completo).toBe(false)
})

test('where only one may be chosen, the new one takes its place', () => {
  // A stays although it is not a drink: only options of the rule's own category give way.
  expect(cambiarEleccion(bebida, opciones, { A: 2, C: 1 }, 'D', 1)).toEqual({ A: 2, D: 1 })
  expect(cambiarEleccion(rollos, opciones, { A: 1 }, 'A', -1)).toEqual({})
})
