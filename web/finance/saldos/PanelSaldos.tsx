/** What the branch has in the bank and in cash. It is still being made. */
export function PanelSaldos() {
  return null
}
