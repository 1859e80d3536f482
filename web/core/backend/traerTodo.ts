interface ConsultaPorTramos<Fila> {
  range(desde: number, hasta: number): PromiseLike<{ data: Fila[] | null; error: Error | null }>
}

const FILAS_POR_PAGINA = 1000
const IDS_POR_CONSULTA = 200
/** Over a slow line each request by itself would cost another wait; many at once would keep those of others waiting. */
const CONSULTAS_A_LA_VEZ = 4

/**
 * Reads every row of a query, page by page; an error of any page is thrown.
 *
 * The query must end its order with a unique column: between two pages the backend may otherwise arrange equal
 * rows anew, and one comes twice while another never comes.
 */
export async function traerTodo<Fila>(fabrica: () => ConsultaPorTramos<Fila>): Promise<Fila[]> {
  const filas: Fila[] = []
  while (true) {
    const desde = filas.length
    const { data, error } = await fabrica().range(desde, desde + FILAS_POR_PAGINA - 1)
    if (error) throw error
    if (data) filas.push(...data)
    if (!data || data.length < FILAS_POR_PAGINA) return filas
  }
}

/** `traerTodo` for a list of ids that would be too long for one address. */
export function traerTodoPorIds<Fila>(
  ids: readonly string[],
  fabrica: (ids: string[]) => ConsultaPorTramos<Fila>,
): Promise<Fila[]> {
  const tramos = Array.from({ length: Math.ceil(ids.length / IDS_POR_CONSULTA) }, (_, lugar) =>
    ids.slice(lugar * IDS_POR_CONSULTA, (lugar + 1) * IDS_POR_CONSULTA),
  )
  return traerPorTramos(tramos, fabrica)
}

/** `traerTodo` for a query in parts, such as the weeks of a year: a few are read at once, and their rows come in order. */
export async function traerPorTramos<Tramo, Fila>(
  tramos: readonly Tramo[],
  fabrica: (tramo: Tramo) => ConsultaPorTramos<Fila>,
): Promise<Fila[]> {
  const filas: Fila[] = []
  for (let lugar = 0; lugar < tramos.length; lugar += CONSULTAS_A_LA_VEZ) {
    const juntos = tramos.slice(lugar, lugar + CONSULTAS_A_LA_VEZ)
    const leidas = await Promise.all(juntos.map((tramo) => traerTodo(() => fabrica(tramo))))
    for (const tramo of leidas) filas.push(...tramo)
  }
  return filas
}
