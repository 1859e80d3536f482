import { useEffect, useRef } from 'react'
import { reposarLoMovido } from '@/ui/reposarLoMovido.ts'

interface Linea {
  readonly id: string
  readonly quantity: number
}

/**
 * The ref for the list that shows these lines: brings into sight what was just added. Below the edge it would seem that
 * the press did nothing, and the dish would be pressed again. Those below one that was taken off rest for a moment.
 */
export function useRecienAgregado(lineas: readonly Linea[]) {
  const lista = useRef<HTMLUListElement>(null)
  const previas = useRef(lineas)
  useEffect(() => {
    const antes = new Map(previas.current.map(({ id, quantity }) => [id, quantity]))
    previas.current = lineas
    const lugar = lineas.findLastIndex(({ id, quantity }) => quantity > (antes.get(id) ?? 0))
    const renglon = lista.current?.children[lugar]
    // A line whose own "+" was pressed stays under the finger.
    if (renglon && !renglon.matches(':hover')) renglon.scrollIntoView({ block: 'nearest' })
  }, [lineas])
  const vacia = lineas.length === 0
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list comes with the first line
  useEffect(() => reposarLoMovido(lista.current), [vacia])
  return lista
}
