import { expect, test } from 'vitest'
import { coloresDeMesa } from '@/core/sesion/entrada/coloresDeMesa.ts'
import { contraste } from '@/core/tema/contraste.ts'

test.each(['#c2410c', '#fde047', '#ffffff', '#000000', '#172554', '#00ff88', 'rojo', undefined])(
  'words can be read on a table in %s',
  (primary_color) => {
    const { mesa, realce } = coloresDeMesa({ primary_color })
    const fondos = mesa.match(/#[0-9a-f]{6}/g) ?? []
    expect(fondos).toHaveLength(2)
    for (const fondo of fondos) {
      expect(contraste('#ffffff', fondo)).toBeGreaterThanOrEqual(7)
      expect(contraste(realce, fondo)).toBeGreaterThanOrEqual(4.5)
    }
  },
)
