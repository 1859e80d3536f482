import { expect, test } from 'vitest'
import { SinTurno, Turnos } from './turnos.ts'

test('a long line holds up nobody in another one, and refuses only its own', async () => {
  const turnos = new Turnos(1, 3)
  const hechos: string[] = []
  let aLaVez = 0
  const trabajar = (fila: string, nombre: string) =>
    turnos.conTurno(fila, async () => {
      expect(++aLaVez).toBe(1)
      await new Promise((listo) => setImmediate(listo))
      aLaVez--
      hechos.push(nombre)
    })
  const larga = ['a1', 'a2', 'a3', 'a4'].map((nombre) => trabajar('a', nombre))
  await expect(trabajar('a', 'a5')).rejects.toBeInstanceOf(SinTurno)
  await Promise.all([...larga, trabajar('b', 'b1')])
  expect(hechos).toEqual(['a1', 'a2', 'b1', 'a3', 'a4'])

  await expect(turnos.conTurno('a', () => Promise.reject(new Error('rota')))).rejects.toThrow('rota')
  await trabajar('a', 'a6')
  expect(hechos.at(-1)).toBe('a6')
})
