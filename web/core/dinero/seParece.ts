/** A digit too many or too few makes an amount ten times another; from day to day none changes so much. */
const LEJOS = 5

/** Whether an amount can be another one of its kind. Nothing is known of one without an equal: it can. */
export function seParece(monto: number, usual: number | null | undefined): boolean {
  if (!usual) return true
  return monto < usual * LEJOS && monto * LEJOS > usual
}
