import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import type { MarcaDeMapa, VistaDeMapa } from '@/core/mapa/datosDeMapa.ts'
import { colorPrimario } from '@/core/tema/coloresDePagina.ts'
import { ubicarDireccion } from '@/ordering/entrega/ubicarDireccion.ts'
import type { EntregaEnVivo } from '@/ordering/seguimiento/consultarEntrega.ts'
import { pedirRuta } from '@/ordering/seguimiento/pedirRuta.ts'

/** Services for addresses and ways count what is asked of them. */
const INTERVALO_RUTA = 30_000
const CERCA = 15

/** What the map of a delivery shows: where it goes, where the driver is, and the way between. */
export function useMapaDeEntrega(entrega: EntregaEnVivo | undefined, hayMapa: boolean) {
  const direccion = entrega?.address ?? ''
  const destino = useQuery({
    queryKey: ['destino', direccion],
    queryFn: () => ubicarDireccion(direccion),
    enabled: hayMapa && direccion !== '' && !entrega?.destino,
    staleTime: Number.POSITIVE_INFINITY,
    refetchInterval: ({ state }) => !state.data && INTERVALO_RUTA,
  })
  const hasta = entrega?.destino ?? destino.data ?? null
  const desde = entrega?.driver ?? null
  const ruta = useQuery({
    queryKey: ['ruta', hasta],
    queryFn: () => (desde && hasta ? pedirRuta(desde, hasta) : null),
    enabled: hayMapa && desde !== null && hasta !== null,
    refetchInterval: INTERVALO_RUTA,
  })

  // Fitted to the driver once: afterwards the map belongs to whoever looks at it.
  const [encuadre, setEncuadre] = useState<readonly Punto[] | null>(null)
  if (hayMapa && !encuadre && desde && !destino.isFetching) {
    setEncuadre([desde, ...(hasta ? [hasta] : [])].map(({ lat, lng }) => ({ lat, lng })))
  }
  const vista: VistaDeMapa = { puntos: encuadre ?? (hasta ? [hasta] : []), zoom: CERCA, margen: 80 }

  const marcas: MarcaDeMapa[] = []
  if (hasta) marcas.push({ id: 'destino', lugar: hasta, titulo: 'Destino', radio: 8, color: '#374058' })
  if (desde)
    marcas.push({ id: 'repartidor', lugar: desde, titulo: 'Repartidor', radio: 10, color: colorPrimario() })
  return { vista, marcas, linea: (desde && ruta.data) || [] }
}
