// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { ignorarDobleToque } from '@/ui/ignorarDobleToque.ts'

test('the second half of a double tap stays in the layer of the first', () => {
  vi.useFakeTimers()
  document.body.innerHTML =
    '<button>Taco</button><div role="dialog"><button>Mesa 5</button><i>Mesa 6</i></div>'
  const pulsados: (string | null)[] = []
  document.body.addEventListener('click', ({ target }) => pulsados.push((target as Element).textContent))
  const dejar = ignorarDobleToque()
  const [taco, mesa, otra] = document.querySelectorAll('button, i')
  // These events carry no `pointerType`, so time and distance decide, not the browser's click
  // count.
  const tocar = (que: Element | undefined, clientX = 100) =>
    que?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1, clientX }))

  tocar(mesa)
  vi.advanceTimersByTime(200)
  tocar(taco)
  // 200 ms later, at the same point but outside the dialog: the click is stopped before it reaches
  // the body.
  expect(pulsados).toEqual(['Mesa 5'])
  // Elsewhere, in the same layer or later, it is meant.
  tocar(taco, 200)
  tocar(mesa, 300)
  tocar(otra, 300)
  // 400 ms is past `DOBLE_MS`, so a tap on the same spot counts again although the layer changes.
  vi.advanceTimersByTime(400)
  tocar(taco, 300)
  expect(pulsados).toEqual(['Mesa 5', 'Taco', 'Mesa 5', 'Mesa 6', 'Taco'])
  dejar()
  vi.useRealTimers()
})
