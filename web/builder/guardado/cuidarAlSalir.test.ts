// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { recordarEnDisco, recuperarCopias } from '@/builder/guardado/copiaEnDisco.ts'
import { type Copia, copiasDe, cuidarAlSalir } from '@/builder/guardado/cuidarAlSalir.ts'
import { almacenLocal } from '@/core/local/almacenLocal.ts'

/** An editor with this unsaved, on a dead line. */
function abrirEditor(sinGuardar: object | null, tomada?: Copia) {
  const oyentes = new Set<() => void>()
  const editor = {
    sinGuardar,
    vaciar: async () => false,
    suscribir: (oyente: () => void) => {
      oyentes.add(oyente)
      return () => void oyentes.delete(oyente)
    },
  }
  const cerrar = cuidarAlSalir('copia', editor, tomada)
  function poner(nuevo: object | null): void {
    editor.sinGuardar = nuevo
    for (const oyente of oyentes) oyente()
  }
  return { cerrar, poner }
}
const quedan = () => copiasDe('copia').map(({ sinGuardar }) => sinGuardar)

test('what a tab could not save stays on the device until an editor has taken it over and saved it', async () => {
  const [una, otra, mas] = [{ texto: 'una tarde' }, { texto: 'otra' }, { texto: 'una tarde y más' }]
  const viva = abrirEditor(una)
  window.dispatchEvent(new Event('pagehide'))
  abrirEditor(otra).cerrar()
  // The line gives up.
  await null
  expect(quedan()).toHaveLength(2)
  expect(quedan()).toEqual(expect.arrayContaining([una, otra]))

  const tomada = copiasDe('copia').find(({ texto }) => texto === JSON.stringify(una))
  const siguiente = abrirEditor(una, tomada)
  // The tab that has left it was alive: neither writes over the other.
  viva.poner(mas)
  viva.cerrar()
  siguiente.poner({ texto: 'aparte' })
  siguiente.cerrar()
  expect(quedan()).toHaveLength(3)
  expect(quedan()).toEqual(expect.arrayContaining([mas, otra, { texto: 'aparte' }]))

  for (const copia of copiasDe('copia')) abrirEditor({}, copia).poner(null)
  expect(quedan()).toEqual([])
})

test('what no save takes lies on the device a moment later, also when the browser dies, and not what has been saved', async () => {
  vi.useFakeTimers()
  const editor = abrirEditor(null)
  editor.poner({ texto: 'guardado' })
  editor.poner(null)
  vi.advanceTimersByTime(5_000)
  expect(quedan()).toEqual([])

  for (const texto of ['sin línea', 'y más']) {
    editor.poner({ texto })
    vi.advanceTimersByTime(2_000)
    expect(quedan()).toEqual([{ texto }])
  }
  vi.useRealTimers()
  // The browser had not written its own storage yet.
  localStorage.clear()
  await recuperarCopias('copia')
  expect(quedan()).toEqual([{ texto: 'y más' }])

  const enDisco = Object.entries(localStorage)
  editor.poner(null)
  await recuperarCopias('copia')
  expect(quedan()).toEqual([])
  // It dies right after the save: what it had on disk is the copy.
  localStorage.clear()
  for (const [clave, texto] of enDisco) localStorage.setItem(clave, texto)
  await recuperarCopias('copia')
  expect(quedan()).toEqual([])
})

test('a page that is reloaded brings nothing older back than it has left', async () => {
  recordarEnDisco('textos#1', 'a')
  const primera = await almacenLocal().get('textos#1')
  for (const ultima of ['ab', null]) {
    recordarEnDisco('textos#1', ultima)
    // The page ended while the device's store was still writing.
    await almacenLocal().set('textos#1', primera)
    await recuperarCopias('textos')
    expect(localStorage.getItem('textos#1')).toBe(ultima)
  }
})
