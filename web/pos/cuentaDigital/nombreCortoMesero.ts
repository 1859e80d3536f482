/** What guests call their waiter: the first name, and the initial of the next one. */
export function nombreCortoMesero(nombre: string | null | undefined): string | null {
  const [primero, segundo] = nombre?.trim().split(/\s+/) ?? []
  if (!primero) return null
  const [inicial] = segundo ?? ''
  return inicial ? `${primero} ${inicial.toUpperCase()}.` : primero
}
