export const CLIENTES_POR_PAGINA = 20

/** By whether they have an account on the site. */
export const PESTANAS_DE_CUENTA = [
  { valor: 'todos', etiqueta: 'Todos' },
  { valor: 'cuenta', etiqueta: 'Con cuenta' },
  { valor: 'sin_cuenta', etiqueta: 'Sin cuenta' },
] as const

/** How lately customers came. The groups overlap, and whoever came in the last two weeks is in none by days. */
export const SEGMENTOS_CLIENTE = [
  { id: 'todos', etiqueta: 'Todos' },
  { id: 'nunca', etiqueta: 'Nunca han pedido' },
  { id: 'uno', etiqueta: 'Solo 1 pedido' },
  { id: 'd15_45', etiqueta: 'Sin venir 15-45 días' },
  { id: 'd46_90', etiqueta: 'Sin venir 46-90 días' },
  { id: 'd90', etiqueta: 'Sin venir +90 días' },
] as const
export type SegmentoCliente = (typeof SEGMENTOS_CLIENTE)[number]['id']

export const ORDENES_DE_CLIENTES = [
  { valor: 'recent', etiqueta: 'Más recientes' },
  { valor: 'oldest', etiqueta: 'Más antiguos' },
  { valor: 'alphabetical', etiqueta: 'A - Z' },
  { valor: 'alphabetical-desc', etiqueta: 'Z - A' },
  { valor: 'most-orders', etiqueta: 'Más pedidos' },
  { valor: 'least-orders', etiqueta: 'Menos pedidos' },
  { valor: 'most-spent', etiqueta: 'Mayor gasto' },
] as const
export type OrdenDeClientes = (typeof ORDENES_DE_CLIENTES)[number]['valor']

/** Which customers the book shows, and in which order. The backend knows what these words mean. */
export interface VistaDelLibro {
  readonly pestana: string
  readonly segmento: SegmentoCliente
  /** Part of a name in any case, or of a number. */
  readonly busqueda: string
  readonly orden: OrdenDeClientes
}

/** The pages to offer: all of a few, else the first, the last and those around the current one. Null marks a gap. */
export function paginasVisibles(pagina: number, cuantas: number): readonly (number | null)[] {
  const todas = Array.from({ length: cuantas }, (_, lugar) => lugar + 1)
  if (cuantas <= 5) return todas
  return todas
    .filter((una) => una === 1 || una === cuantas || Math.abs(una - pagina) <= 1)
    .flatMap((una, lugar, visibles) => (lugar > 0 && visibles[lugar - 1] !== una - 1 ? [null, una] : [una]))
}
