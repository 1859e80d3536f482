interface ConLugar {
  readonly id: string
  readonly display_order: number
}

/** The list with one of its categories a place further up or down, and with places from 0 on without gaps. */
export function moverCategoria<Categoria extends ConLugar>(
  categorias: readonly Categoria[],
  lugar: number,
  paso: -1 | 1,
): readonly Categoria[] {
  const nuevas = [...categorias]
  nuevas.splice(lugar + paso, 0, ...nuevas.splice(lugar, 1))
  return nuevas.map((categoria, display_order) => ({ ...categoria, display_order }))
}

/** The place of the next category. */
export function lugarSiguiente(categorias: readonly ConLugar[]): number {
  return Math.max(-1, ...categorias.map(({ display_order }) => display_order)) + 1
}
