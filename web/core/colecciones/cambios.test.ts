import { expect, test } from 'vitest'
import { listaConCambios } from '@/core/colecciones/cambios.ts'

test('a list keeps what others have changed of it, and takes what was changed here', () => {
  const fundir = (guardada: string, editada: string, antes: string) => {
    const [suya = [], mia = [], leida = []] = [guardada, editada, antes].map((lista) => lista.split(' '))
    return listaConCambios(suya, mia, leida, (uno) => [uno[0], uno.slice(1)]).join(' ')
  }
  expect(fundir('a1 b9 d4', 'a2 b1 c1', 'a1 b1 c1')).toBe('a2 b9 d4')
  // Both have changed the same one, or taken it away.
  expect(fundir('a3 b1', 'a2 b1', 'a1 b1')).toBe('a2 b1')
  expect(fundir('b1', 'a2 b1', 'a1 b1')).toBe('b1 a2')
  expect(fundir('a1 b2', 'b1', 'a1 b1')).toBe('b2')
  // Nothing tells them apart but their order.
  expect(fundir('a1 a1 a5', 'a1 a7', 'a1 a1')).toBe('a1 a7 a5')
})
