import { esTelefono, telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import type { Cliente } from '@/ordering/clientes/Cliente.ts'

/** The numbers of these customers, each once, but those under which anybody in the book has refused promotions. */
export function telefonosParaPromos(
  clientes: readonly Cliente[],
  libro: readonly Cliente[],
): readonly string[] {
  const negados = new Set(libro.filter(({ acepta_promos }) => acepta_promos === false).map(numeroDe))
  return [...new Set(clientes.map(numeroDe))].filter((numero) => esTelefono(numero) && !negados.has(numero))
}

const numeroDe = ({ phone }: Cliente) => telefonoDiezDigitos(phone)
