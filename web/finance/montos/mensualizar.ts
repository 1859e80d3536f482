/** How often an amount is paid in an average month. What has no such word is paid once a month. */
const VECES_AL_MES: Readonly<Record<string, number>> = {
  daily: 365.25 / 12,
  weekly: 52 / 12,
  biweekly: 2,
  yearly: 1 / 12,
}

/**
 * The monthly equivalent of an amount that is paid this often. It is not rounded: of many lines the sum is. The backend's
 * results go by the same rule.
 */
export function mensualizar(monto: unknown, frecuencia: string | null | undefined): number {
  return (Number(monto) || 0) * (VECES_AL_MES[frecuencia ?? ''] ?? 1)
}
