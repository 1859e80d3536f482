/** What is left of a typed or pasted amount: digits, one point and two decimals. Commas part thousands in Mexico. */
export function limpiarImporte(texto: string): string {
  const [enteros = '', ...decimales] = texto.replace(/[^\d.]/g, '').split('.')
  const pesos = enteros.replace(/^0+(?=\d)/, '')
  return decimales.length === 0 ? pesos : `${pesos || '0'}.${decimales.join('').slice(0, 2)}`
}

/** The amount that a text says; nothing typed is nothing. */
export function leerImporte(texto: string): number {
  return Number(limpiarImporte(texto))
}
