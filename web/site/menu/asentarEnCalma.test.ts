// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { asentarEnCalma } from '@/site/menu/asentarEnCalma.ts'

test('until it is laid out, a part is as high as the one in which its visitor has gone down already', () => {
  const parte = '<section id="cat-1"><ul></ul></section>'
  document.body.innerHTML = `<div id="primera-vista">${parte}</div><div id="root">${parte}</div>`
  const [pintada, suya] = document.querySelectorAll('ul')
  Object.defineProperty(pintada, 'offsetHeight', { value: 720 })
  asentarEnCalma(suya ?? null)
  expect(suya?.style.containIntrinsicHeight).toBe('auto 720px')
})
