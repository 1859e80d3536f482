/*
 * Draws an area and, when it may be edited, the handles that change it. `pintar` takes corners
 * from outside; pointer and keys change the private copy, which is then reported through the
 * callback. During a drag only the shape is redrawn. The handles are made anew when it ends,
 * because each one's listeners hold a fixed index that shifts once a corner is added or removed.
 */
import L from 'leaflet'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { moverConTeclas } from '@/core/mapa/moverConTeclas.ts'

const MINIMO_DE_ESQUINAS = 3

/** An area whose corners are dragged. Between two corners lies a fainter handle, which becomes one when it is pulled. */
export class ZonaEditable {
  readonly #mapa: L.Map
  readonly #alCambiar: (zona: Punto[]) => void
  readonly #forma: L.Polygon
  readonly #asas: L.LayerGroup
  #esquinas: Punto[] = []
  #editable = false

  constructor(mapa: L.Map, alCambiar: (zona: Punto[]) => void) {
    this.#mapa = mapa
    this.#alCambiar = alCambiar
    const trazo = { color: 'var(--enfasis)', weight: 3, fillOpacity: 0.16, interactive: false }
    this.#forma = L.polygon([], trazo).addTo(mapa)
    this.#asas = L.layerGroup().addTo(mapa)
  }

  pintar(zona: readonly Punto[] | null, editable: boolean): void {
    const esquinas = zona ?? []
    // The zone that was just reported comes back: handles that are made anew would lose the focus.
    if (editable === this.#editable && JSON.stringify(esquinas) === JSON.stringify(this.#esquinas)) return
    // Copied, so that dragging never changes the caller's points, and cut down to two fields in a
    // fixed order, which the comparison by text above relies on.
    this.#esquinas = esquinas.map(({ lat, lng }) => ({ lat, lng }))
    this.#editable = editable
    this.#dibujar()
  }

  #dibujar(): void {
    this.#forma.setLatLngs(this.#esquinas)
    this.#asas.clearLayers()
    if (!this.#editable) return
    this.#esquinas.forEach((esquina, lugar) => {
      // The remainder closes the ring: of four corners, the one after index 3 is index 0. The
      // handle between them gets index 4, which adds its corner at the end.
      const siguiente = this.#esquinas[(lugar + 1) % this.#esquinas.length] ?? esquina
      this.#ponerEsquina(lugar, esquina)
      this.#ponerMedio(lugar + 1, L.latLngBounds([esquina, siguiente]).getCenter())
    })
  }

  #ponerEsquina(lugar: number, esquina: Punto): void {
    const asa = L.marker(esquina, {
      draggable: true,
      icon: asaDe('mapa-esquina'),
      title: `Esquina ${lugar + 1}`,
    })
    asa.addTo(this.#asas)
    asa.on('drag', () => this.#mover(lugar, asa.getLatLng()))
    asa.on('dragend', () => this.#terminar())
    // On a phone this is a long press.
    asa.on('contextmenu', () => this.#quitar(lugar))
    // The element exists only once the marker is on the map, so this has to follow `addTo`.
    asa.getElement()?.addEventListener('keydown', ({ key }) => {
      if (key !== 'Delete' && key !== 'Backspace') return
      this.#quitar(lugar)
      this.#enfocar(lugar)
    })
    // Does not go through `#terminar`: new handles would take the focus away between two presses
    // of an arrow key.
    moverConTeclas(this.#mapa, asa, () => {
      this.#mover(lugar, asa.getLatLng())
      this.#alCambiar([...this.#esquinas])
    })
  }

  #ponerMedio(lugar: number, centro: L.LatLng): void {
    const asa = L.marker(centro, { draggable: true, icon: asaDe('mapa-medio'), keyboard: false })
    asa.addTo(this.#asas)
    // The corner is inserted once, when the pull begins; the drag events that follow overwrite it
    // at the same index.
    asa.on('dragstart', () => this.#esquinas.splice(lugar, 0, asa.getLatLng()))
    asa.on('drag', () => this.#mover(lugar, asa.getLatLng()))
    asa.on('dragend', () => this.#terminar())
  }

  #mover(lugar: number, { lat, lng }: L.LatLng): void {
    this.#esquinas[lugar] = { lat, lng }
    this.#forma.setLatLngs(this.#esquinas)
  }

  #quitar(lugar: number): void {
    // With three corners left nothing is removed and nothing reported.
    if (this.#esquinas.length <= MINIMO_DE_ESQUINAS) return
    this.#esquinas.splice(lugar, 1)
    this.#terminar()
  }

  /** Gives a corner's handle the focus, which was lost when the handles were made anew. */
  #enfocar(lugar: number): void {
    const esquinas = this.#mapa.getContainer().querySelectorAll<HTMLElement>('.mapa-esquina')
    // Handles stand in the order of their corners. After the last of four is removed, index 3
    // wraps to 0 among the three that remain.
    esquinas[lugar % esquinas.length]?.focus()
  }

  #terminar(): void {
    this.#dibujar()
    this.#alCambiar([...this.#esquinas])
  }
}

const asaDe = (clase: string) => L.divIcon({ className: `mapa-asa ${clase}`, iconSize: [32, 32] })
