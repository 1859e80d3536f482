export function soloDigitos(valor: unknown): string {
  return String(valor ?? '').replace(/\D/g, '')
}

/** Ten digits in the groups in which they are said aloud; anything shorter stays as it was typed. */
export function formatearTelefono(valor: string | number | null | undefined): string {
  const grupos = /(\d{3})(\d{3})(\d{2})(\d{2})$/.exec(soloDigitos(valor))
  return grupos ? grupos.slice(1).join(' ') : String(valor ?? '')
}

/** The national number by which orders and customers are found, however it was written. */
export function telefonoDiezDigitos(valor: unknown): string {
  return soloDigitos(valor).slice(-10)
}
