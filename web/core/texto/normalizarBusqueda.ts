/** The text as searches compare it: without accents and in lower case, so that "nomina" finds "Nómina". */
export function normalizarBusqueda(texto: string): string {
  return texto
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
}
