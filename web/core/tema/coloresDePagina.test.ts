// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { coloresConfeti, colorPrimario } from '@/core/tema/coloresDePagina.ts'

test('drawings take the colours that the page has, or their own', () => {
  expect(colorPrimario()).toBe('#4f6bdc')
  const { style } = document.documentElement
  style.setProperty('--primary', '220 65% 58%')
  // The pattern has to accept a sign and decimals; -20.5 is the hue 339.5, hence `#ff0057`.
  style.setProperty('--brand', '-20.5 100% 50%')
  // Not a triplet, so the default `#374151` is expected.
  style.setProperty('--slate', 'gris')
  expect(coloresConfeti()).toEqual(['#4e7dda', '#ff0057', '#374151', '#e0b15a', '#ffffff'])
})
