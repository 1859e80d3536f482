/** What the loyalty club owes the customers. It is still being made. */
export function FranjaClubContable() {
  return null
}
