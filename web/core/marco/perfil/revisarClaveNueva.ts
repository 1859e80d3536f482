const LARGO_MINIMO = 6

/** What is wrong with a new password, or null. */
export function revisarClaveNueva(nueva: string, confirmacion: string): string | null {
  if (nueva !== confirmacion) return 'Las contraseñas no coinciden'
  if (nueva.length < LARGO_MINIMO) return `La contraseña debe tener al menos ${LARGO_MINIMO} caracteres`
  return null
}
