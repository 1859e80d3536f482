import type { Cliente } from '@/ordering/clientes/Cliente.ts'

export const CLIENTES_POR_PAGINA = 20

export const PESTANAS_DE_CUENTA = [
  { valor: 'todos', etiqueta: 'Todos' },
  { valor: 'cuenta', etiqueta: 'Con cuenta' },
  { valor: 'sin_cuenta', etiqueta: 'Sin cuenta' },
] as const

/** A tab that nobody knows filters nothing. */
export const esDePestana = ({ user_id }: Cliente, pestana: string): boolean =>
  pestana === 'cuenta' ? user_id !== null : pestana === 'sin_cuenta' ? user_id === null : true

/** What a caller gives first is the number, so it is looked for as it was typed; of a name any part will do. */
export function buscarClientes(clientes: readonly Cliente[], busqueda: string): readonly Cliente[] {
  if (!busqueda) return clientes
  const nombre = busqueda.toLowerCase()
  return clientes.filter(({ name, phone }) => phone.includes(busqueda) || name.toLowerCase().includes(nombre))
}

/** The pages to offer: all of a few, else the first, the last and those around the current one. Null marks a gap. */
export function paginasVisibles(pagina: number, cuantas: number): readonly (number | null)[] {
  const todas = Array.from({ length: cuantas }, (_, lugar) => lugar + 1)
  if (cuantas <= 5) return todas
  return todas
    .filter((una) => una === 1 || una === cuantas || Math.abs(una - pagina) <= 1)
    .flatMap((una, lugar, visibles) => (lugar > 0 && visibles[lugar - 1] !== una - 1 ? [null, una] : [una]))
}
