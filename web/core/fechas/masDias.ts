const DIA_MS = 86_400_000

/** The date so many days later, or earlier for a negative number; dates are `YYYY-MM-DD`. */
export function masDias(fecha: string, dias: number): string {
  return new Date(Date.parse(fecha) + dias * DIA_MS).toISOString().slice(0, 10)
}
