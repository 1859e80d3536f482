/** Who sees how much cash the drawer should hold; everybody else counts it blind. */
export function veEfectivo(rol: string | null): boolean {
  return rol === 'admin' || rol === 'co_admin'
}
