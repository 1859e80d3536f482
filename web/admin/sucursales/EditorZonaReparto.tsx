/*
 * Lets somebody place a branch's pin and set its delivery zone, either as a circle of so many
 * kilometres or as a shape tapped on the map. The caller owns the zone and the pin; what is kept
 * here is the view, the typed distance and the corners of an unfinished drawing. Whether a zone
 * counts as a circle is worked out from its points and the pin on each render, and that decides
 * whether its corners can be dragged and whether it moves along with the pin.
 */
import { LocateFixed, Search } from 'lucide-react'
import { type KeyboardEvent, useState } from 'react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { centroMapaInicial } from '@/core/empresa/centroMapaInicial.ts'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { circulo, KM_MAXIMOS, kmDeCirculo } from '@/core/mapa/circulo.ts'
import type { VistaDeMapa } from '@/core/mapa/datosDeMapa.ts'
import { Mapa } from '@/core/mapa/Mapa.tsx'
import { avisarDeMargen } from '@/core/movil/avisarDeMargen.ts'
import { pedirUbicacion } from '@/core/movil/pedirUbicacion.ts'
import { AddressAutocomplete } from '@/ordering/entrega/AddressAutocomplete.tsx'
import { ubicarDireccion } from '@/ordering/entrega/ubicarDireccion.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { CampoCantidad } from '@/ui/CampoCantidad.tsx'
import { escribirNumero, leerNumero } from '@/ui/leerNumero.ts'

type Zona = readonly Punto[]

interface EditorZonaRepartoProps {
  /** The branch's, to begin the search with: after it has moved, its pin still stands at the old door. */
  readonly direccion: string
  readonly value: Zona | null
  readonly branchLocation: Punto | null
  readonly onChange: (zona: Zona | null) => void
  readonly onBranchLocationChange: (lugar: Punto) => void
  /** Whether a zone is being drawn, which `value` does not know yet. */
  readonly onDibujando: (dibujando: boolean) => void
}

const ESQUINAS_MINIMAS = 3
const ZOOM_DE_CALLE = 15
const ZOOM_DE_BARRIO = 13

/** Where a branch stands and how far it delivers, drawn on a map. */
export function EditorZonaReparto({
  direccion,
  value: zona,
  branchLocation: pin,
  onChange,
  onBranchLocationChange,
  onDibujando,
}: EditorZonaRepartoProps) {
  const [vista, setVista] = useState(() => vistaInicial(zona, pin))
  const [mapa, setMapa] = useState<'cargando' | 'listo' | 'fallo'>('cargando')
  /** The corners of the zone that is being drawn; null while none is. */
  const [trazo, setTrazo] = useState<Zona | null>(null)
  // Null where the zone is not taken for a circle around the pin, otherwise its radius. Nothing
  // else records which kind of zone it is.
  const km = kmDeCirculo(zona, pin)
  // Text of its own, read from the zone just once at the start, so that typing is not rewritten by
  // the distance computed back from the circle.
  const [distancia, setDistancia] = useState(km === null ? '' : escribirNumero(km))

  // For zones that do not come from a distance: the typed one is emptied, as it no longer
  // describes the shape. Fewer than three corners enclose nothing, so a list of two is passed on
  // as null.
  function cambiar(nueva: Zona | null): void {
    setDistancia('')
    onChange(nueva && nueva.length >= ESQUINAS_MINIMAS ? nueva : null)
  }

  function repartirHasta(texto: string): void {
    setDistancia(texto)
    const hasta = leerNumero(texto)
    // The text stays as typed, but the zone changes only for a number above 0 and up to
    // `KM_MAXIMOS`. Writing the range inside the negation also turns away NaN, which fails both
    // comparisons.
    if (!pin || !(hasta > 0 && hasta <= KM_MAXIMOS)) return
    const nueva = circulo(pin, hasta)
    onChange(nueva)
    setVista({ puntos: nueva, zoom: ZOOM_DE_BARRIO })
  }

  // The old zone goes at once, so its outline does not stay on the map beneath the new corners.
  // The caller is told of the drawing, since `value` is null from here until it is finished.
  function dibujar(): void {
    cambiar(null)
    setTrazo([])
    onDibujando(true)
  }

  // Serves both buttons. After "Cancelar" the corners are dropped and the zone stays null, as
  // `dibujar` has already cleared it.
  function terminar(): void {
    setTrazo(null)
    onDibujando(false)
  }

  // `km` still belongs to the old pin and zone here. A circle of 3 km is drawn again with 3 km
  // around the new place; a hand-drawn zone has no radius and stays where it is.
  function ponerPin(lugar: Punto): void {
    onBranchLocationChange(lugar)
    // The distance is measured from the branch.
    const nueva = km === null ? null : circulo(lugar, km)
    if (nueva) onChange(nueva)
    setVista({ puntos: nueva ?? [lugar], zoom: ZOOM_DE_CALLE })
  }

  return (
    <div className="grid gap-3">
      <Buscador inicial={direccion} onLugar={ponerPin} />
      <Mapa
        aria-label="Mapa de la zona de reparto"
        vista={vista}
        onEstado={setMapa}
        zona={zona}
        // A circle is changed by its distance.
        onZona={km === null ? cambiar : undefined}
        marcas={[
          ...(trazo ?? []).map((lugar, i) => ({
            id: `esquina-${i}`,
            lugar,
            titulo: `Punto ${i + 1}`,
            radio: 6,
          })),
          ...(pin ? [{ id: 'sucursal', lugar: pin, titulo: 'Ubicación de la sucursal' }] : []),
        ]}
        linea={trazo ?? []}
        onToque={trazo ? (lugar) => setTrazo((actual) => actual && [...actual, lugar]) : undefined}
        className="h-[34dvh] min-h-56 sm:h-[46dvh]"
      />
      {!trazo && (
        <CampoCantidad
          etiqueta="Reparte hasta (km a la redonda)"
          placeholder="Ej. 3"
          valor={distancia}
          onCambio={repartirHasta}
          disabled={!pin}
          className="max-w-40"
        />
      )}
      <div className="flex flex-wrap gap-2">
        {trazo ? (
          <>
            <Button
              disabled={trazo.length < ESQUINAS_MINIMAS}
              onClick={() => {
                cambiar(trazo)
                terminar()
              }}
            >
              Listo{trazo.length > 0 && ` (${trazo.length})`}
            </Button>
            <Button variant="outline" onClick={terminar}>
              Cancelar
            </Button>
          </>
        ) : (
          <>
            <Button variant="outline" disabled={mapa !== 'listo'} onClick={dibujar}>
              {zona ? 'Volver a dibujar' : 'Dibujar zona'}
            </Button>
            {zona && (
              <Button variant="ghost" onClick={() => cambiar(null)}>
                Borrar zona
              </Button>
            )}
          </>
        )}
      </div>
      <Indicacion
        dibujando={trazo !== null}
        conPin={pin !== null}
        zona={zona ? (km === null ? 'dibujada' : 'circulo') : 'ninguna'}
      />
    </div>
  )
}

/**
 * Takes in the zone and the pin together; with neither, a default centre takes their place, so the
 * list of points is never empty. A pin brings the closer zoom.
 */
function vistaInicial(zona: Zona | null, pin: Punto | null): VistaDeMapa {
  const puntos = [...(zona ?? []), ...(pin ? [pin] : [])]
  return {
    puntos: puntos.length > 0 ? puntos : [centroMapaInicial()],
    zoom: pin ? ZOOM_DE_CALLE : ZOOM_DE_BARRIO,
  }
}

interface BuscadorProps {
  readonly inicial: string
  readonly onLugar: (lugar: Punto) => void
}

function Buscador({ inicial, onLugar }: BuscadorProps) {
  // Starts with the branch's address but is then edited on its own: what is typed here is not
  // written back to the branch.
  const [direccion, setDireccion] = useState(inicial)
  const [buscando, setBuscando] = useState(false)

  async function buscar(): Promise<void> {
    // The button is disabled during a search, but Enter in the field still gets here, so the check
    // is needed too.
    if (buscando || !direccion.trim()) return
    setBuscando(true)
    try {
      const lugar = await ubicarDireccion(direccion)
      if (lugar) onLugar(lugar)
      else
        avisar.error('No se encontró esa dirección', {
          descripcion: 'Escríbela con calle, número y colonia, o usa tu ubicación si estás en la sucursal.',
        })
    } catch (causa) {
      avisar.error('No se pudo buscar la dirección', { descripcion: mensajeDeError(causa) })
    } finally {
      setBuscando(false)
    }
  }

  async function usarMiUbicacion(): Promise<void> {
    setBuscando(true)
    const lugar = await pedirUbicacion()
    setBuscando(false)
    if (!lugar) return avisar.error('No se pudo obtener la ubicación (revisa permisos)')
    onLugar({ lat: lugar.lat, lng: lugar.lng })
    avisarDeMargen(lugar.margen)
  }

  return (
    <div className="flex gap-2 [&>:first-child]:min-w-0 [&>:first-child]:grow">
      <AddressAutocomplete
        value={direccion}
        onChange={setDireccion}
        onSelect={({ address, latitude: lat, longitude: lng }) => {
          // A chosen suggestion brings its coordinates with it, so the pin moves without another
          // search.
          setDireccion(address)
          onLugar({ lat, lng })
        }}
        placeholder="Busca la dirección de la sucursal para centrar el mapa…"
        inputProps={{
          enterKeyHint: 'search',
          onKeyDown: ({ key }: KeyboardEvent) => {
            if (key === 'Enter') void buscar()
          },
        }}
      />
      <BotonIcono
        icono={Search}
        etiqueta="Buscar dirección"
        variant="outline"
        disabled={buscando}
        onClick={() => void buscar()}
      />
      <BotonIcono
        icono={LocateFixed}
        etiqueta="Usar mi ubicación"
        variant="outline"
        disabled={buscando}
        onClick={() => void usarMiUbicacion()}
      />
    </div>
  )
}

interface IndicacionProps {
  readonly dibujando: boolean
  readonly conPin: boolean
  readonly zona: 'ninguna' | 'circulo' | 'dibujada'
}

const SEGUN_ZONA = {
  ninguna:
    'El pin marca la sucursal. Escribe hasta cuántos kilómetros repartes o dibuja el área a su alrededor. Sin zona, la sucursal no recibe pedidos a domicilio en línea.',
  circulo: 'Cambia la distancia para ajustar la zona, o dibújala con la forma que quieras.',
  dibujada:
    'Arrastra los vértices para ajustar la zona. Sin zona, la sucursal no recibe pedidos a domicilio en línea.',
} as const

/**
 * Drawing comes first, then the missing pin, then the kind of zone: while corners are being
 * tapped, how to finish matters more than where the pin is.
 */
function Indicacion({ dibujando, conPin, zona }: IndicacionProps) {
  if (dibujando) {
    return (
      <p className="text-sm text-muted-foreground">
        Toca el mapa para marcar los límites de la zona. Marca al menos 3 puntos y pulsa{' '}
        <strong>Listo</strong>.
      </p>
    )
  }
  if (!conPin) {
    return (
      <p className="text-sm text-warning">
        Busca arriba la dirección de la sucursal para ver su pin, o usa tu ubicación si estás en ella.
      </p>
    )
  }
  return <p className="text-sm text-pretty text-muted-foreground">{SEGUN_ZONA[zona]}</p>
}
