const nivelesMaximos = 1_000

/** Whether lists and objects lie so deep in one another that the database, or writing them down, would run out of stack. */
export const esHondo = (valor: unknown): boolean => tieneMasNiveles(valor, nivelesMaximos)

/** In place: copied into one list, a million small objects would hold up everybody else. */
function tieneMasNiveles(valor: unknown, maximo: number): boolean {
  if (typeof valor !== 'object' || valor === null) return false
  const partes: unknown[] = Array.isArray(valor) ? valor : Object.values(valor)
  return maximo === 0 || partes.some((parte) => tieneMasNiveles(parte, maximo - 1))
}
