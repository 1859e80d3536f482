/** The least height of a text field with so many lines: a field that grows with its text ignores `rows`. */
export const altoDeFilas = (filas: number) => ({ minHeight: `${filas * 1.25 + 1.25}rem` })
