/** An amount on a line of a list, where its column needs no more: "$1234.50". */
export function importeLlano(importe: number): string {
  return `$${importe.toFixed(2)}`
}
