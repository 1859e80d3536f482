// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { cuidarAlSalir } from '@/builder/guardado/cuidarAlSalir.ts'
import { recordadoJson } from '@/core/local/memoriaDeEquipo.ts'

/** An editor with this unsaved, on a dead line. */
function abrirEditor(sinGuardar: object | null) {
  const oyentes = new Set<() => void>()
  const editor = {
    sinGuardar,
    vaciar: async () => false,
    suscribir: (oyente: () => void) => {
      oyentes.add(oyente)
      return () => void oyentes.delete(oyente)
    },
  }
  const cerrar = cuidarAlSalir('copia', editor)
  function poner(nuevo: object | null): void {
    editor.sinGuardar = nuevo
    for (const oyente of oyentes) oyente()
  }
  return { cerrar, poner }
}

test('what one tab could not save stays on the device until an editor has taken it over and saved it', () => {
  const tarde = { texto: 'una tarde' }
  const otraPestana = abrirEditor(null)
  abrirEditor(tarde).cerrar()
  otraPestana.poner({ texto: 'otra cosa' })
  otraPestana.poner(null)
  expect(recordadoJson('copia')).toEqual(tarde)

  const siguiente = abrirEditor(tarde)
  expect(recordadoJson('copia')).toEqual(tarde)
  siguiente.poner(null)
  expect(recordadoJson('copia')).toBeNull()
})
