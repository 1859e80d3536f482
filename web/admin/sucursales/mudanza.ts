import type { FormularioSucursal } from '@/admin/sucursales/FormularioSucursal.ts'
import type { SucursalGuardada } from '@/admin/sucursales/SucursalGuardada.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { empresaActual } from '@/core/empresa/empresaActual.ts'
import { ubicarDireccion } from '@/ordering/entrega/ubicarDireccion.ts'
import { avisar } from '@/ui/avisos.tsx'
import { confirmar } from '@/ui/confirmar.tsx'

const limpia = (direccion: string | null | undefined) => direccion?.trim() ?? ''

/**
 * A branch with a new address whose place on the map is still the old one sends its guests there, and measures its deliveries
 * from it. Gives the form as it is to be saved; null when its owner wants to put the place himself.
 */
export async function preguntarPorElMapa(
  sucursal: SucursalGuardada,
  forma: FormularioSucursal,
  alBuscar: (buscando: boolean) => void,
): Promise<FormularioSucursal | null> {
  const direccion = limpia(forma.address)
  const igualEnElMapa = forma.lat === String(sucursal.lat) && forma.lng === String(sucursal.lng)
  if (!direccion || direccion === limpia(sucursal.address) || !igualEnElMapa) return forma
  alBuscar(true)
  const ciudad = limpia(empresaActual()?.contact.city)
  const buscada = direccion.toLowerCase().includes(ciudad.toLowerCase())
    ? direccion
    : `${direccion}, ${ciudad}`
  const lugar = await ubicarDireccion(buscada).catch(() => null)
  alBuscar(false)
  const reparto = sucursal.delivery_zone ? ' Revisa después su zona de reparto.' : ''
  if (lugar) {
    const mover = await confirmar({
      titulo: '¿Mover también su lugar en el mapa?',
      texto: `«Cómo llegar» lleva a tus clientes a donde estaba la sucursal.${reparto}`,
      accion: 'Mover',
      regreso: 'Sigue en su lugar',
    })
    return mover ? { ...forma, lat: lugar.lat.toFixed(6), lng: lugar.lng.toFixed(6) } : forma
  }
  const seguir = await confirmar({
    titulo: '¿Sigue en el mismo lugar?',
    texto: `No encontramos la dirección nueva en el mapa. Si la sucursal se mudó, cambia también su ubicación: «Cómo llegar» lleva a tus clientes a la de antes.${reparto}`,
    accion: 'Sigue ahí',
    regreso: 'Cambiarla',
  })
  return seguir ? forma : null
}

/** Where the restaurant had the same address as its branch, the site would go on telling the old one. */
export async function preguntarPorLaDelRestaurante(
  antes: string | null,
  ahora: string,
  alCambiar: () => Promise<unknown>,
): Promise<void> {
  const direccion = limpia(ahora)
  if (!direccion || direccion === limpia(antes) || limpia(antes) !== limpia(empresaActual()?.contact.address))
    return
  const tambien = await confirmar({
    titulo: '¿Es también la dirección del restaurante?',
    texto: `En «Marca» sigue la de antes: ${limpia(antes)}.`,
    accion: 'Cambiarla',
    regreso: 'Dejar la de antes',
  })
  if (!tambien) return
  const { error } = await rpcSeguro('update_company_profile', { p_contact: { address: direccion } })
  if (error)
    return avisar.error('No se pudo cambiar la del restaurante', { descripcion: mensajeDeError(error) })
  await alCambiar()
  avisar.exito('Dirección del restaurante cambiada')
}
