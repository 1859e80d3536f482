// Without the letters and digits that look alike when somebody reads them from a note.
const ALFABETO = 'ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnpqrstuvwxyz23456789'
const LARGO = 10

/** A password for somebody who gets it from another person. */
export function generarContrasena(): string {
  const sorteo = crypto.getRandomValues(new Uint32Array(LARGO))
  return Array.from(sorteo, (numero) => ALFABETO.charAt(numero % ALFABETO.length)).join('')
}
