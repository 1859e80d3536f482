/**
 * Takes the first two words' initials, else the address's first two characters, else "U".
 */
export function iniciales(nombre: string | null | undefined, correo = ''): string {
  const palabras = nombre?.split(/\s+/).filter(Boolean) ?? []
  const letras = palabras.length > 0 ? palabras.map((palabra) => [...palabra][0]) : [...correo]
  return letras.slice(0, 2).join('').toUpperCase() || 'U'
}
