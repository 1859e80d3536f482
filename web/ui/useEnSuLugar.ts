import { useState } from 'react'

/**
 * A list that others change, as it stands under the eyes of whoever has opened it: each row keeps its place, one that has gone
 * too (`sigue` is false then), and new ones come last.
 */
export function useEnSuLugar<Fila>(filas: readonly Fila[], clave: (fila: Fila) => string) {
  const [{ leidas, mostradas }, setLista] = useState({ leidas: filas, mostradas: filas })
  const actuales = new Map(filas.map((fila) => [clave(fila), fila]))
  const conocidas = new Set(mostradas.map(clave))
  const lista = [
    ...mostradas.map((fila) => actuales.get(clave(fila)) ?? fila),
    ...filas.filter((fila) => !conocidas.has(clave(fila))),
  ]
  if (leidas !== filas) setLista({ leidas: filas, mostradas: lista })
  return lista.map((fila) => ({ fila, sigue: actuales.has(clave(fila)) }))
}
