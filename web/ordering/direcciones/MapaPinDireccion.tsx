/*
 * Draws a map with one pin and reports the new position when the pin is dragged or the map is
 * touched; the owner keeps that position and passes it back in.
 */
import { useState } from 'react'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { Mapa } from '@/core/mapa/Mapa.tsx'

interface MapaPinDireccionProps extends Punto {
  readonly onMove: (lat: number, lng: number) => void
  readonly className?: string
}

const CERCA = 16

/** Lets somebody put the pin on his very door. */
export function MapaPinDireccion({ lat, lng, onMove, className }: MapaPinDireccionProps) {
  // Starts as true because the map must be mounted to report its state. A state other than 'listo'
  // takes away map and hint together.
  const [hayMapa, setHayMapa] = useState(true)
  if (!hayMapa) return null
  const lugar = { lat, lng }
  const mover = (nuevo: Punto) => onMove(nuevo.lat, nuevo.lng)
  return (
    <div className="grid gap-2">
      <Mapa
        aria-label="Ubicación de la dirección"
        vista={{ puntos: [lugar], zoom: CERCA }}
        marcas={[{ id: 'direccion', lugar, titulo: 'Tu dirección', onMover: mover }]}
        onToque={mover}
        onEstado={(estado) => setHayMapa(estado === 'listo')}
        className={className}
      />
      <p className="text-sm text-muted-foreground">Arrastra el pin para ajustar la ubicación exacta</p>
    </div>
  )
}
