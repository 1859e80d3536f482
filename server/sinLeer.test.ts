import { EventEmitter } from 'node:events'
import { expect, test } from 'vitest'
import { SinLeer } from './sinLeer.ts'

test('whoever has the most waiting loses his largest answer, and nobody who has read is counted', () => {
  const sinLeer = new SinLeer(100, 40)
  const cortadas: string[] = []
  const responder = (quien: string, largo: number, closed = false) => {
    const destroy = () => cortadas.push(`${quien} ${largo}`)
    const salida = Object.assign(new EventEmitter(), { closed, destroy })
    sinLeer.anotar(salida, quien, largo)
    return salida
  }
  responder('cajera', 45).emit('close')
  responder('quien ya colgó', 90, true)
  const pantalla = responder('cocina', 80)
  sinLeer.medir(pantalla, 'cocina', 0)
  responder('visita', 30)
  responder('glotón', 20)
  expect(sinLeer.debeLeer('glotón')).toBe(false)
  responder('glotón', 25)
  expect(['cajera', 'visita', 'glotón'].filter((quien) => sinLeer.debeLeer(quien))).toEqual(['glotón'])
  expect(cortadas).toEqual([])
  responder('cajera', 40)
  expect(cortadas).toEqual(['glotón 25'])
  sinLeer.anotar(pantalla, 'cocina', 10)
  responder('glotón', 70)
  expect(cortadas).toEqual(['glotón 25', 'glotón 70'])
})
