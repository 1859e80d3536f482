import { crearCliente, crearDireccion } from '@/core/clientes/altaDeClientes.ts'
import { telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import { buscarCliente, leerDirecciones } from '@/pos/domicilio/clientesGuardados.ts'
import type { QuienLlama } from '@/service/callcenter/Llamada.ts'

export async function buscarQuienLlama(telefono: string): Promise<QuienLlama> {
  const cliente = await buscarCliente(telefono)
  if (!cliente) return { tipo: 'noEncontrado' }
  return { tipo: 'cliente', cliente, direcciones: await leerDirecciones(cliente.id) }
}

interface ClienteNuevo {
  readonly telefono: string
  readonly nombre: string
  readonly correo: string
}

export async function registrarQuienLlama({ telefono, nombre, correo }: ClienteNuevo): Promise<QuienLlama> {
  // An attempt whose answer was lost may have registered the customer already.
  const yaRegistrado = await buscarQuienLlama(telefono)
  if (yaRegistrado.tipo === 'cliente') return yaRegistrado
  const cliente = await crearCliente({
    phone: telefonoDiezDigitos(telefono),
    name: nombre.trim(),
    email: correo.trim() || null,
    source: 'delivery',
  })
  return { tipo: 'cliente', cliente, direcciones: [] }
}

/** Stores an address for the customer's next call. This order carries its address itself, so nobody waits for it. */
export async function recordarDireccion(direccion: Parameters<typeof crearDireccion>[0]): Promise<void> {
  await crearDireccion(direccion).catch((causa) => console.warn('No se guardó la dirección', causa))
}
