import { expect, test } from 'vitest'
import { bloquesDeTexto, textoEnLinea } from '@/site/texto/bloquesDeTexto.ts'

test.each([
  ['# Uno\r\n\r\nDos\r\ntres', ['titulo Uno', 'parrafo Dos/tres']],
  ['#### Cuatro\n\n#Pegado', ['parrafo #### Cuatro', 'parrafo #Pegado']],
  ['- uno\n • dos \n* tres', ['lista uno/dos/tres']],
  ['- uno\ny más', ['parrafo - uno/y más']],
  ['## Horario\n- lunes\n- martes', ['titulo Horario', 'parrafo - lunes/- martes']],
  ['**Hola** a todos', ['parrafo **Hola** a todos']],
  [' \n\n \t\n', []],
])('%j', (texto, bloques) => {
  const leidos = bloquesDeTexto(texto).map((bloque) =>
    bloque.tipo === 'titulo' ? `titulo ${bloque.texto}` : `${bloque.tipo} ${bloque.lineas.join('/')}`,
  )
  expect(leidos).toEqual(bloques)
})

test.each([
  ['un **taco** y **otro**', 'un [taco] y [otro]'],
  ['sin **cerrar', 'sin **cerrar'],
  ['un **ta*co** no', 'un **ta*co** no'],
  ['**ta*co**', '[ta*co]'],
  ['****', '****'],
  ['*****', '[*]'],
])('%s', (linea, esperada) => {
  expect(
    textoEnLinea(linea)
      .map(({ texto, fuerte }) => (fuerte ? `[${texto}]` : texto))
      .join(''),
  ).toBe(esperada)
})
