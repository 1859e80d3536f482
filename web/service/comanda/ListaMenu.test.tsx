// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { ListaMenu } from '@/service/comanda/ListaMenu.tsx'

test('a dish that slides into the place of one that has run out takes no press that was meant for that one', async () => {
  const nada = () => {}
  const menu = (...platillos: string[]) => {
    const productos = platillos.map((name) => ({ id: name, name, price: 10 }))
    // Only the fields that the list and its rows read are given, hence the cast.
    const seccion = { id: 'antojitos', name: 'Antojitos', icon: null, productos } as never
    return (
      <ListaMenu
        ref={nada}
        secciones={[seccion]}
        piezas={new Map()}
        onSeccion={nada}
        onElegir={nada}
        onQuitar={nada}
        onNota={nada}
      />
    )
  }
  const { rerender } = render(menu('Taco', 'Sope', 'Flan'))
  // Flan moves from the third place to the second. The `li` there is keyed by its place and stays,
  // while the row inside is keyed by the dish and is replaced.
  rerender(menu('Taco', 'Flan'))
  // Gives pending microtasks their turn before the styles are read.
  await Promise.resolve()
  const filas = screen.getAllByRole('listitem').map(({ firstElementChild }) => firstElementChild)
  // Taco has not moved and still takes presses.
  expect(filas.map((fila) => fila instanceof HTMLElement && fila.style.pointerEvents)).toEqual(['', 'none'])
})
