import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { soloDigitos } from '@/core/texto/telefono.ts'
import {
  buscarCliente,
  crearCliente,
  crearDireccion,
  leerDirecciones,
} from '@/pos/domicilio/clientesGuardados.ts'
import type { PuntoGeocodificado, QuienLlama } from '@/service/callcenter/Llamada.ts'
import { llamarApiPublica } from '@/site/pedidos/llamarApiPublica.ts'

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
    phone: soloDigitos(telefono),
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

/** Where an address lies; null when the map does not know it, or cannot be asked. */
export async function ubicarDireccion(dir: string): Promise<PuntoGeocodificado | null> {
  try {
    const { encontrada, lat, lng } = await llamarApiPublica<Punto & { encontrada: boolean }>('ubicar', {
      method: 'POST',
      body: { address: dir },
    })
    const hallada = encontrada === true && Number.isFinite(lat) && Number.isFinite(lng)
    return hallada ? { dir, lat: Number(lat), lng: Number(lng) } : null
  } catch (causa) {
    console.warn('No se pudo buscar la dirección', causa)
    return null
  }
}
