const DIA_MS = 86_400_000

/**
 * The days of a period on which the business was open already, by which averages divide. `inicio` is its first day, if
 * there is one; dates are `YYYY-MM-DD`.
 */
export function diasDeOperacion(
  desde: string | null,
  hasta: string | null,
  inicio: string | null,
  dias: number,
): number {
  if (!desde || !hasta) return dias
  const primero = inicio && inicio > desde ? inicio : desde
  if (primero > hasta) return 0
  const cuantos = Math.round((Date.parse(hasta) - Date.parse(primero)) / DIA_MS) + 1
  return dias > 0 ? Math.min(cuantos, dias) : cuantos
}
