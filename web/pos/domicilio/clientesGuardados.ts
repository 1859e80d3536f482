import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { type Cliente, crearCliente, crearDireccion } from '@/core/clientes/altaDeClientes.ts'
import { conTelefono } from '@/core/clientes/conTelefono.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import type { ClienteDomicilio, DomicilioEscrito } from '@/pos/domicilio/ClienteDomicilio.ts'

export type Direccion = Pick<
  Fila<'customer_addresses'>,
  'id' | 'address' | 'cross_streets' | 'notes' | 'is_default'
>

/**
 * The customer with this number; of several, the one with an account on the restaurant's site. One that has not proven the
 * number may be a neighbour's: he would read there where this caller lives.
 */
export async function buscarCliente(telefono: string): Promise<Cliente | null> {
  const { data } = await conTelefono(telefonoDiezDigitos(telefono))
    .or('user_id.is.null,telefono_verificado.is.true')
    .order('user_id', { ascending: true, nullsFirst: false })
    .order('created_at')
    .limit(1)
    .maybeSingle()
    .throwOnError()
  return data
}

/**
 * The customer's addresses, the usual one first. It throws when they cannot be read: taken for none, the next address
 * would replace the usual one.
 */
export async function leerDirecciones(clienteId: string): Promise<readonly Fila<'customer_addresses'>[]> {
  const { data } = await clienteBackend
    .from('customer_addresses')
    .select('*')
    .eq('customer_id', clienteId)
    .order('is_default', { ascending: false })
    .order('id')
    .throwOnError()
  return data
}

export async function registrarCliente({ telefono, nombre, notas }: DomicilioEscrito): Promise<Cliente> {
  // An attempt whose answer was lost may have registered the customer: registered twice, one of the two would have no
  // address.
  const yaRegistrado = await buscarCliente(telefono)
  if (yaRegistrado) return yaRegistrado
  return crearCliente({
    phone: telefonoDiezDigitos(telefono),
    name: nombre.trim(),
    notes: notas.trim() || null,
    source: 'delivery',
  })
}

export async function guardarDireccion(
  clienteId: string,
  { direccion, calles, referencias }: DomicilioEscrito,
): Promise<Direccion> {
  const datos = {
    address: direccion.trim(),
    cross_streets: calles.trim() || null,
    notes: referencias.trim() || null,
  }
  const guardadas = await leerDirecciones(clienteId)
  // An attempt whose answer was lost may have stored the address already.
  const misma = guardadas.find(
    ({ address, cross_streets, notes }) =>
      address === datos.address && cross_streets === datos.cross_streets && notes === datos.notes,
  )
  if (misma) return misma
  const nueva = { ...datos, id: nuevoUuid(), is_default: guardadas.length === 0 }
  await crearDireccion({ ...nueva, customer_id: clienteId })
  return nueva
}

export function domicilioGuardado(cliente: Cliente, direccion: Direccion): ClienteDomicilio {
  return {
    customerId: cliente.id,
    customerName: cliente.name,
    customerPhone: cliente.phone,
    addressId: direccion.id,
    address: direccion.address,
    crossStreets: direccion.cross_streets,
    addressNotes: direccion.notes,
  }
}
