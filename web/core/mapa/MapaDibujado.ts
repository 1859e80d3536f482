/*
 * Draws a Leaflet map inside a given element and keeps it in step with whole descriptions of its
 * content. `mostrar` moves the view, while `pintar` replaces the line, the area and the marks.
 * Clicks and moved marks both pass through `#senalar`, which notes the place before it calls the
 * handler, and `mostrar` compares a single point with that note. `cerrar` stops the size observer
 * and removes the map, so it comes last.
 */
import L from 'leaflet'
import 'leaflet/dist/leaflet.css'
import '@/core/mapa/mapa.css'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import {
  type ContenidoDeMapa,
  type MarcaDeMapa,
  mismoLugar,
  type VistaDeMapa,
} from '@/core/mapa/datosDeMapa.ts'
import { moverConTeclas } from '@/core/mapa/moverConTeclas.ts'
import { ZonaEditable } from '@/core/mapa/ZonaEditable.ts'

interface OrigenDelMapa {
  /** Empty for a plain ground. */
  readonly teselas: string
  readonly creditos: string
}

const ANCHO_DE_BOTONES = 68
const ZOOM_MAXIMO = 19
const PIN = `<svg viewBox="0 0 32 44" width="32" height="44"><path d="M16 1.5C7.7 1.5 1.5 8 1.5 15.8 1.5 26 16 42 16 42s14.5-16 14.5-26.2C30.5 8 24.3 1.5 16 1.5Z" fill="currentColor" stroke="#fff" stroke-width="2"/><circle cx="16" cy="15.5" r="5" fill="#fff"/></svg>`

/** A map in its frame, which takes what it shows as a whole. Only maps load this file, and with it their library. */
export class MapaDibujado {
  readonly #mapa: L.Map
  /**
   * The markers on the map by id. `aspecto` is the look that a marker was made with, and tells
   * whether it can simply be moved or has to be made anew.
   */
  readonly #marcas = new Map<string, { readonly marca: L.Marker; aspecto: string }>()
  readonly #zona: ZonaEditable
  readonly #linea: L.Polyline
  readonly #tamano: ResizeObserver
  /**
   * Listeners look their handlers up here when something happens, so that a later `pintar` with
   * other functions takes effect without binding anything again.
   */
  #contenido: ContenidoDeMapa = {}
  /** The place that the person has just pointed at: the map must not jump from under the finger to show it. */
  #senalado: Punto | null = null

  constructor(marco: HTMLElement, { teselas, creditos }: OrigenDelMapa) {
    this.#mapa = L.map(marco, { zoomControl: false, attributionControl: false, zoomAnimation: false })
    // Leaflet cannot turn places into pixels before it has a view; this one serves until `mostrar`
    // sets another.
    this.#mapa.setView([0, 0], 2)
    L.control.zoom({ zoomInTitle: 'Acercar', zoomOutTitle: 'Alejar' }).addTo(this.#mapa)
    if (teselas) {
      L.control.attribution({ prefix: false }).addTo(this.#mapa)
      L.tileLayer(teselas, { attribution: creditos, maxZoom: ZOOM_MAXIMO }).addTo(this.#mapa)
    } else {
      L.control.scale({ imperial: false }).addTo(this.#mapa)
      new Cuadricula({ maxZoom: ZOOM_MAXIMO, tileSize: 64 }).addTo(this.#mapa)
    }
    this.#linea = L.polyline([], { color: 'var(--enfasis)', weight: 4, interactive: false }).addTo(this.#mapa)
    this.#zona = new ZonaEditable(this.#mapa, (zona) => this.#contenido.onZona?.(zona))
    this.#mapa.on('click', ({ latlng }) => this.#senalar(latlng, this.#contenido.onToque))
    // Measured again whenever the frame changes: a dialog is still growing when its map is made.
    this.#tamano = new ResizeObserver(() => this.#mapa.invalidateSize({ animate: false }))
    this.#tamano.observe(marco)
  }

  /**
   * No points leave the view as it is. Several points are fitted even right after a click; only a
   * single point is compared with the place just pointed at.
   */
  mostrar({ puntos, zoom, margen = 24 }: VistaDeMapa): void {
    const [primero, ...otros] = puntos
    if (!primero) return
    if (otros.length > 0) {
      this.#mapa.fitBounds(L.latLngBounds([...puntos]), {
        // Points are shown beside the map's buttons, not under them.
        paddingTopLeft: [Math.max(margen, ANCHO_DE_BOTONES), margen],
        paddingBottomRight: [margen, margen],
        animate: false,
      })
    } else if (!this.#senalado || !mismoLugar(primero, this.#senalado)) {
      this.#mapa.setView(primero, zoom, { animate: false })
    }
  }

  pintar(contenido: ContenidoDeMapa): void {
    this.#contenido = contenido
    this.#linea.setLatLngs([...(contenido.linea ?? [])])
    this.#zona.pintar(contenido.zona ?? null, contenido.onZona !== undefined)
    const marcas = contenido.marcas ?? []
    // A Map may lose entries while it is iterated, so marks that are no longer given go in the
    // same pass.
    for (const [id, { marca }] of this.#marcas) {
      if (marcas.some((otra) => otra.id === id)) continue
      marca.remove()
      this.#marcas.delete(id)
    }
    // Leaflet stacks markers by their height on the screen. A thousand for each position in the
    // list outweighs that on usual screens: the third mark gets 2000 and lies above the second
    // with 1000.
    marcas.forEach((marca, altura) => {
      this.#ponerMarca(marca).setZIndexOffset(altura * 1_000)
    })
  }

  cerrar(): void {
    this.#tamano.disconnect()
    this.#mapa.remove()
  }

  #ponerMarca({ id, lugar, titulo, radio, color, onMover }: MarcaDeMapa): L.Marker {
    // Only whether there is an `onMover` counts, not which function it is: a caller that passes a
    // new function each time keeps its marker, and with it the keyboard focus.
    const aspecto = JSON.stringify([titulo, radio, color, onMover !== undefined])
    const puesta = this.#marcas.get(id)
    if (puesta?.aspecto === aspecto) return puesta.marca.setLatLng(lugar)
    puesta?.marca.remove()
    const marca = L.marker(lugar, {
      icon: icono(radio, color),
      title: titulo,
      alt: titulo,
      draggable: onMover !== undefined,
      interactive: onMover !== undefined,
      keyboard: onMover !== undefined,
      autoPan: true,
    }).addTo(this.#mapa)
    // Looks the mark up by its id instead of using the `onMover` from above, because a marker that
    // is kept outlives the function it was made with.
    const alMover = () => {
      const { marcas = [] } = this.#contenido
      this.#senalar(marca.getLatLng(), marcas.find((otra) => otra.id === id)?.onMover)
    }
    marca.on('dragend', alMover)
    if (onMover) moverConTeclas(this.#mapa, marca, alMover)
    this.#marcas.set(id, { marca, aspecto })
    return marca
  }

  /**
   * The place is noted before the handler runs, since the handler may lead straight back to
   * `mostrar` with it. Without a handler nothing is noted.
   */
  #senalar({ lat, lng }: L.LatLng, avisar: ((lugar: Punto) => void) | undefined): void {
    if (!avisar) return
    this.#senalado = { lat, lng }
    avisar({ lat, lng })
  }
}

/** A ground that moves with the map, so that one sees it move. */
class Cuadricula extends L.GridLayer {
  protected override createTile(): HTMLElement {
    return L.DomUtil.create('div', 'mapa-cuadro')
  }
}

/**
 * The pin is anchored at its tip, 42 pixels down, so that the tip lies on the place. A circle has
 * no anchor and is centred by Leaflet: a `radio` of 10 gives an icon of 20 by 20 with a border of
 * 3.
 */
function icono(radio: number | undefined, color = 'var(--enfasis)'): L.DivIcon {
  const dibujo = document.createElement('div')
  dibujo.style.color = color
  if (radio === undefined) {
    dibujo.innerHTML = PIN
    return L.divIcon({ className: 'mapa-marca', html: dibujo, iconSize: [32, 44], iconAnchor: [16, 42] })
  }
  dibujo.className = 'mapa-punto'
  dibujo.style.borderWidth = `${Math.round(radio * 0.3)}px`
  return L.divIcon({ className: 'mapa-marca', html: dibujo, iconSize: [radio * 2, radio * 2] })
}
