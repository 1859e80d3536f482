export const esFechaSola = (fecha: unknown): boolean =>
  typeof fecha === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(fecha)

/** Reads a bare date as noon of that day: read as midnight, another time zone would show the day before. */
export function fechaDeTexto(texto: string): Date {
  return new Date(esFechaSola(texto) ? `${texto}T12:00:00` : texto)
}
