import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Database } from '@/core/backend/esquema.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'

type Tablas = Database['public']['Tables']
export type Cliente = Pick<Fila<'customers'>, 'id' | 'name' | 'phone' | 'email'>

// A browser whose connection breaks before the answer sends the request again by itself, up to five times. With an id
// that was made here, the row is still added once.
const UNA_VEZ = { onConflict: 'id', ignoreDuplicates: true }

export async function crearCliente(datos: Tablas['customers']['Insert']): Promise<Cliente> {
  const cliente = { email: null, ...datos, id: nuevoUuid() }
  await clienteBackend.from('customers').upsert(cliente, UNA_VEZ).throwOnError()
  return cliente
}

export async function crearDireccion(
  direccion: Tablas['customer_addresses']['Insert'] & { readonly id: string },
): Promise<void> {
  await clienteBackend.from('customer_addresses').upsert(direccion, UNA_VEZ).throwOnError()
}
