import { normalizarBusqueda } from '@/core/texto/normalizarBusqueda.ts'
import type { FilaMenuIA } from '@/menu/importar/FilaMenuIA.ts'

/** A dish's name as names are compared: "Café de olla" is "cafe  de OLLA". */
export function normalizarNombrePlatillo(nombre: string): string {
  return normalizarBusqueda(nombre).replace(/\s+/g, ' ').trim()
}

/**
 * Marks the rows that the menu has already, by the names of its dishes, and those that repeat an earlier row. The first
 * time they are left out; later the owner has decided, and his choice stays.
 */
export function marcarDuplicados(
  filas: readonly FilaMenuIA[],
  nombres: readonly string[],
  primeraVez = false,
): FilaMenuIA[] {
  const existentes = new Set(nombres.map(normalizarNombrePlatillo))
  const vistos = new Set<string>()
  return filas.map((fila) => {
    const nombre = normalizarNombrePlatillo(fila.nombre)
    const repetido = fila.incluir && vistos.has(nombre)
    const duplicado = nombre && (existentes.has(nombre) ? 'existente' : repetido && 'repetido')
    if (fila.incluir && nombre) vistos.add(nombre)
    return { ...fila, duplicado: duplicado || null, incluir: fila.incluir && !(primeraVez && duplicado) }
  })
}
