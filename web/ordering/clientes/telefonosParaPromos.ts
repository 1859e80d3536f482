import { esTelefono, telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import type { ContactosDelLibro } from '@/ordering/clientes/leerClientes.ts'

/** The numbers of these customers, each once, but those under which anybody in the book has refused promotions. */
export function telefonosParaPromos({ clientes, negados }: ContactosDelLibro): readonly string[] {
  const ajenos = new Set(negados.map(numeroDe))
  return [...new Set(clientes.map(numeroDe))].filter((numero) => esTelefono(numero) && !ajenos.has(numero))
}

const numeroDe = ({ phone }: { readonly phone: string }) => telefonoDiezDigitos(phone)
