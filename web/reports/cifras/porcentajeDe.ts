/** The whole percentage that a part is of a total; none where there is no total. */
export function porcentajeDe(parte: number, total: number): number {
  return total > 0 ? Math.round((parte / total) * 100) : 0
}
