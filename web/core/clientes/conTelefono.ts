import { clienteBackend } from '@/core/backend/clienteBackend.ts'

/** The customers with this number, as `telefonoDiezDigitos` gives it. One from abroad may end in the same digits. */
export function conTelefono(numero: string) {
  const clientes = clienteBackend.from('customers').select('*')
  return numero.startsWith('+')
    ? clientes.eq('phone', numero)
    : clientes.ilike('phone', `%${numero}`).not('phone', 'like', '+%')
}
