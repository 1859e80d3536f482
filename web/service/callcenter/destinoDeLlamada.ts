import type { Fila } from '@/core/backend/Fila.ts'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import type { EstadoHorario } from '@/core/pedidos/estadoHorarioWeb.ts'
import { poligonoZona, puntoEnPoligono } from '@/ordering/entrega/zonaDeReparto.ts'
import { conReferencias } from '@/pos/domicilio/conReferencias.ts'
import type { Llamada } from '@/service/callcenter/Llamada.ts'

export type SucursalDeReparto = Pick<Fila<'branches'>, 'id' | 'name' | 'delivery_zone' | 'lat' | 'lng'> & {
  readonly envio: number
  /** Whether it takes orders at the moment of asking. */
  readonly horario: () => EstadoHorario
  /** By `turnoDeReparto`: whoever delivers now comes first. */
  readonly turno?: number
}

export interface DestinoDeLlamada {
  /** Empty as long as none is known, and for what is picked up. */
  readonly direccion: string
  /** The same with cross streets and notes of a saved one: what the driver reads. */
  readonly conReferencias: string
  /** Where the address lies, if the map knows. */
  readonly punto: Punto | null
  /** The branches in whose zones it lies: who delivers now first, and of these the nearest. */
  readonly cubren: readonly SucursalDeReparto[]
  readonly sucursal: SucursalDeReparto | null
  /** Whether the agent chose the branch by hand, for an address that is not on the map. */
  readonly aMano: boolean
}

/** Where the order goes and who makes it, from what the agent has taken down. */
export function destinoDeLlamada(
  llamada: Llamada,
  sucursales: readonly SucursalDeReparto[],
): DestinoDeLlamada {
  const elegida = sucursales.find(({ id }) => id === llamada.sucursal) ?? null
  if (llamada.tipo === 'pickup') {
    return { direccion: '', conReferencias: '', punto: null, cubren: [], sucursal: elegida, aMano: false }
  }
  const lugar = lugarDeEntrega(llamada)
  const { punto } = lugar
  const cubren = punto ? sucursalesQueCubren(punto, sucursales) : []
  return {
    ...lugar,
    cubren,
    // The agent may prefer a farther branch, as long as it delivers there.
    sucursal: cubren.find(({ id }) => id === llamada.sucursal) ?? cubren[0] ?? elegida,
    aMano: !punto && elegida !== null && llamada.sucursalManual === elegida.id,
  }
}

function lugarDeEntrega({
  quien,
  direccionId,
  direccionNueva,
  punto,
}: Llamada): Pick<DestinoDeLlamada, 'direccion' | 'conReferencias' | 'punto'> {
  const guardada =
    quien.tipo === 'cliente' ? quien.direcciones.find(({ id }) => id === direccionId) : undefined
  const direccion = guardada ? guardada.address : direccionNueva.trim()
  const escrita = { direccion, conReferencias: guardada ? conReferencias(guardada) : direccion }
  if (guardada && guardada.latitude !== null && guardada.longitude !== null) {
    return { ...escrita, punto: { lat: guardada.latitude, lng: guardada.longitude } }
  }
  return { ...escrita, punto: punto?.dir === direccion ? { lat: punto.lat, lng: punto.lng } : null }
}

function sucursalesQueCubren(
  punto: Punto,
  sucursales: readonly SucursalDeReparto[],
): readonly SucursalDeReparto[] {
  const cubren = sucursales.filter(({ delivery_zone }) => puntoEnPoligono(punto, poligonoZona(delivery_zone)))
  const porCercania = cubren
    .map((sucursal) => ({ sucursal, distancia: distanciaPlana(punto, sucursal) }))
    .filter(({ distancia }) => distancia !== null)
    .sort((una, otra) => Number(una.distancia) - Number(otra.distancia))
    .map(({ sucursal }) => sucursal)
  // A branch that does not say where it lies keeps its place in the restaurant's order.
  return cubren
    .map((sucursal) =>
      distanciaPlana(punto, sucursal) === null ? sucursal : (porCercania.shift() ?? sucursal),
    )
    .sort((una, otra) => (una.turno ?? 0) - (otra.turno ?? 0))
}

/** A distance that is good enough to compare the branches of one town: in degrees, squared. */
function distanciaPlana(punto: Punto, { lat, lng }: Pick<SucursalDeReparto, 'lat' | 'lng'>): number | null {
  if (lat === null || lng === null) return null
  const achicado = Math.cos((punto.lat * Math.PI) / 180)
  return (punto.lat - lat) ** 2 + ((punto.lng - lng) * achicado) ** 2
}
