// @vitest-environment happy-dom
import { cleanup, render } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { convivirConTraduccion } from '@/ui/convivirConTraduccion.ts'

// Unmounts between tests, so that each starts from an empty document.
afterEach(cleanup)

/** As browsers do it: each text goes, and an element with another text stands there. */
async function traducir(raiz: Element): Promise<void> {
  // Spreading copies the live `childNodes` first, since the loop below replaces those very nodes.
  const textos = [...raiz.childNodes].filter((uno) => uno instanceof Text)
  for (const texto of textos) {
    const fuera = document.createElement('font')
    fuera.textContent = `[${texto.data}]`
    texto.replaceWith(fuera)
  }
  // Mutation observers report in a microtask; waiting for a timer lets each text be paired with
  // its `font` before React touches it again.
  await new Promise((listo) => setTimeout(listo))
}

function Pagina({ precio, numero }: { readonly precio: number; readonly numero?: number }) {
  return (
    <p>
      {numero && <b>#{numero}</b>}
      Son {precio} pesos{precio > 100 && ' con envío'}
    </p>
  )
}

test('a page that the browser has translated shows new prices, and what comes and goes beside its texts', async () => {
  convivirConTraduccion()
  const { container, rerender } = render(<Pagina precio={120} />)
  const parrafo = container.querySelector('p') as Element
  await traducir(parrafo)
  expect(parrafo.textContent).toBe('[Son ][120][ pesos][ con envío]')
  rerender(<Pagina precio={90} numero={7} />)
  // Putting "#7" before "Son " brings that text back, as does setting 120 to 90. " con envío"
  // returns only to be removed; " pesos" is never touched and stays translated.
  expect(parrafo.textContent).toBe('#7Son 90[ pesos]')
})
