/*
 * Shows three uses of Mapa side by side: picking a point, reshaping an area and following
 * something that moves. The parent owns the positions: the map reports a change through a
 * callback, the state takes it, and the next render hands it back.
 */
import { useEffect, useState } from 'react'
import { Apartado } from '@/app/muestra/Apartado.tsx'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { Mapa } from '@/core/mapa/Mapa.tsx'

const SUCURSAL = { lat: 19.4194, lng: -99.1616 }
const ZONA = [
  { lat: 19.428, lng: -99.172 },
  { lat: 19.43, lng: -99.152 },
  { lat: 19.412, lng: -99.15 },
  { lat: 19.409, lng: -99.17 },
]

/** With `VITE_MAPA_TESELAS` there are streets too. */
export function MuestraMapa() {
  // Dragging the marker and touching the map both end here, and the view is centred on the same
  // point.
  const [casa, setCasa] = useState<Punto>(SUCURSAL)
  // Only the drawn area follows the edits. The view is framed by the constant `ZONA`, so it does
  // not shift while a corner is moved.
  const [zona, setZona] = useState<readonly Punto[]>(ZONA)
  const [vuelta, setVuelta] = useState(0)
  useEffect(() => {
    const reloj = setInterval(() => setVuelta((otra) => otra + 1), 1_000)
    // Without this the timer would go on setting state after the component has gone.
    return () => clearInterval(reloj)
  }, [])
  // Circles the branch at 0.004 degrees, starting due east. A full turn takes 2π × 9, about 57
  // ticks of one second.
  const repartidor = {
    lat: SUCURSAL.lat + 0.004 * Math.sin(vuelta / 9),
    lng: SUCURSAL.lng + 0.004 * Math.cos(vuelta / 9),
  }
  return (
    <Apartado titulo="Mapa">
      <div className="grid gap-4 md:grid-cols-3">
        <Mapa
          aria-label="Tu dirección"
          vista={{ puntos: [casa], zoom: 16 }}
          marcas={[{ id: 'casa', lugar: casa, titulo: 'Tu dirección', onMover: setCasa }]}
          onToque={setCasa}
        />
        <Mapa
          aria-label="Zona de reparto"
          vista={{ puntos: [...ZONA, SUCURSAL], zoom: 13 }}
          marcas={[{ id: 'sucursal', lugar: SUCURSAL, titulo: 'Ubicación de la sucursal' }]}
          zona={zona}
          onZona={setZona}
        />
        <Mapa
          aria-label="Tu pedido"
          vista={{ puntos: [SUCURSAL], zoom: 15 }}
          marcas={[
            { id: 'destino', lugar: SUCURSAL, titulo: 'Destino', radio: 8, color: '#374058' },
            { id: 'repartidor', lugar: repartidor, titulo: 'Repartidor', radio: 10 },
          ]}
          linea={[repartidor, SUCURSAL]}
        />
      </div>
    </Apartado>
  )
}
