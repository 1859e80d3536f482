/** Whole minutes since a moment; none where a device's clock runs behind, `NaN` for what is no time. */
export function minutosDesde(momento: string, ahora: number): number {
  return Math.floor(Math.max(0, ahora - Date.parse(momento)) / 60_000)
}
