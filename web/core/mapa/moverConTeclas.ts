import L from 'leaflet'

const PASO_PX = 6
const PASOS: Readonly<Record<string, L.PointTuple>> = {
  ArrowUp: [0, -PASO_PX],
  ArrowDown: [0, PASO_PX],
  ArrowLeft: [-PASO_PX, 0],
  ArrowRight: [PASO_PX, 0],
}

/** Lets the arrow keys do what the pointer does by dragging. */
export function moverConTeclas(mapa: L.Map, marca: L.Marker, alMover: () => void): void {
  marca.getElement()?.addEventListener('keydown', (evento) => {
    const paso = PASOS[evento.key]
    if (!paso) return
    // Otherwise the page would scroll.
    evento.preventDefault()
    marca.setLatLng(mapa.layerPointToLatLng(mapa.latLngToLayerPoint(marca.getLatLng()).add(L.point(paso))))
    alMover()
  })
}
