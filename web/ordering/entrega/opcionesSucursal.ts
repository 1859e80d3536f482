import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { distanciaKm } from '@/core/mapa/circulo.ts'
import type { EstadoHorario } from '@/core/pedidos/estadoHorarioWeb.ts'
import type { SucursalDelPedido } from '@/ordering/entrega/sucursalesDelPedido.ts'
import { ofrece } from '@/ordering/entrega/sucursalQueOfrece.ts'
import { esObjeto } from '@/site/documento/DocumentoSitio.ts'

/** A branch where the order could be picked up. */
export interface OpcionSucursal {
  readonly id: string
  readonly name: string
  readonly direccion: string
  readonly abierta: boolean
  /** The hours alone, or why it is closed. */
  readonly horario: string
  readonly lat: number | null
  readonly lng: number | null
  /** How far away it is, where it is known where the customer is. */
  readonly km: number | null
}

/** The nearest first. */
export function opcionesSucursal(
  sucursales: readonly SucursalDelPedido[],
  referencia: Punto | null,
  horarioDe: (sucursal: SucursalDelPedido) => EstadoHorario,
): readonly OpcionSucursal[] {
  return sucursales
    .filter((sucursal) => ofrece('pickup', sucursal))
    .map((sucursal) => {
      const { id, name, lat, lng } = sucursal
      const { open, label } = horarioDe(sucursal)
      return {
        id,
        name,
        direccion: direccionPublicaSucursal(sucursal),
        abierta: open,
        horario: label.replace(/^Horario: /, ''),
        lat,
        lng,
        km: referencia && lat !== null && lng !== null ? distanciaKm(referencia, { lat, lng }) : null,
      }
    })
    .sort((una, otra) => (una.km ?? Number.MAX_VALUE) - (otra.km ?? Number.MAX_VALUE))
}

/** The address that the restaurant shows to the public, or else the one that it keeps. */
export function direccionPublicaSucursal(
  sucursal: Pick<SucursalDelPedido, 'address' | 'pagina'> | null | undefined,
): string {
  const publica = esObjeto(sucursal?.pagina) ? sucursal.pagina.direccion : null
  return ((typeof publica === 'string' && publica) || sucursal?.address || '').trim()
}

export const textoDistancia = (km: number): string =>
  km < 1 ? `${Math.round(km * 1000)} m` : `${km.toFixed(1)} km`
