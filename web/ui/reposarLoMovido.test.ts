// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { reposarLoMovido } from '@/ui/reposarLoMovido.ts'

test('what slides under a finger on its way rests, and nothing else', async () => {
  vi.useFakeTimers()
  document.body.innerHTML = '<ul><li>1<li>2<li>3<li>4</ul>'
  const lista = document.querySelector('ul') as HTMLElement
  const reposan = async () => {
    // The observer reports after the code that changed the list, so the styles are read only once
    // the test has yielded.
    await Promise.resolve()
    return Array.from(lista.children)
      .filter((fila) => fila instanceof HTMLElement && fila.style.pointerEvents === 'none')
      .map((fila) => fila.textContent)
  }
  reposarLoMovido(lista)

  lista.children[1]?.remove()
  expect(await reposan()).toEqual(['3', '4'])
  vi.advanceTimersByTime(200)
  lista.children[1]?.remove()
  expect(await reposan()).toEqual(['4'])
  vi.advanceTimersByTime(200)
  // Row 4 first moved 400 ms ago, but its second move restarted the clock, of which only 200 ms
  // have run.
  expect(await reposan()).toEqual(['4'])
  vi.advanceTimersByTime(200)
  // A row at the end takes nobody's place, so it can be pressed at once.
  lista.append(document.createElement('li'))
  expect(await reposan()).toEqual([])
  vi.useRealTimers()
})
