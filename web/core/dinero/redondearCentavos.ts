/**
 * The one rounding rule for money: every total, discount, payment and change goes through it at each step. The
 * backend rounds in the same way where it computes an amount again; change both or neither.
 */
export function redondearCentavos(valor: number): number {
  if (!Number.isFinite(valor)) return 0
  // Not −0, which people would read as −$0.00.
  return Math.round((valor + Number.EPSILON) * 100) / 100 || 0
}
