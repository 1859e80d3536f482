import { esTelefono, telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import type { Cliente } from '@/ordering/clientes/Cliente.ts'

/** The numbers of those who take promotions, each once. */
export function telefonosParaPromos(clientes: readonly Cliente[]): readonly string[] {
  const telefonos = clientes
    .filter(({ acepta_promos }) => acepta_promos !== false)
    .map(({ phone }) => telefonoDiezDigitos(phone))
    .filter(esTelefono)
  return [...new Set(telefonos)]
}
