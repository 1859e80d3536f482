import { largoTelefono } from '@/core/texto/largoTelefono.ts'

export function soloDigitos(valor: unknown): string {
  return String(valor ?? '').replace(/\D/g, '')
}

/** What was typed as a number of this country: in Ecuador "099 123 4567" has a 0 more than it has from abroad. */
export function digitosMarcados(valor: unknown, pais?: string): string {
  const digitos = soloDigitos(valor)
  const largo = largoTelefono(pais)
  return largo < 10 && digitos.length === largo + 1 ? digitos.replace(/^0/, '') : digitos
}

const GRUPOS: Readonly<Record<number, RegExp>> = {
  8: /^(\d{4})(\d{4})$/,
  9: /^(\d{3})(\d{3})(\d{3})$/,
  10: /(\d{3})(\d{3})(\d{2})(\d{2})$/,
}

/** A number in the groups in which it is said aloud; anything shorter stays as it was typed. */
export function formatearTelefono(valor: string | number | null | undefined): string {
  const grupos = GRUPOS[largoTelefono()]?.exec(soloDigitos(valor))
  return grupos ? grupos.slice(1).join(' ') : String(valor ?? '')
}

/** The national number by which orders and customers are found, however it was written; in some countries it is shorter. */
export function telefonoDiezDigitos(valor: unknown): string {
  return soloDigitos(valor).slice(-largoTelefono())
}

/** A number as somebody here would write it, to show what is asked for. */
export function telefonoDeMuestra(): string {
  const largo = largoTelefono()
  return largo === 10 ? '5512345678' : '912345678'.slice(0, largo)
}
