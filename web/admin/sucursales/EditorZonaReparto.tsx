import { Search } from 'lucide-react'
import { type KeyboardEvent, useState } from 'react'
import { centroMapaInicial } from '@/core/empresa/centroMapaInicial.ts'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import type { VistaDeMapa } from '@/core/mapa/datosDeMapa.ts'
import { Mapa } from '@/core/mapa/Mapa.tsx'
import { AddressAutocomplete } from '@/ordering/entrega/AddressAutocomplete.tsx'
import { ubicarDireccion } from '@/ordering/entrega/ubicarDireccion.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'

type Zona = readonly Punto[]

interface EditorZonaRepartoProps {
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

  const cambiar = (nueva: Zona) => onChange(nueva.length >= ESQUINAS_MINIMAS ? nueva : null)

  function dibujar(): void {
    onChange(null)
    setTrazo([])
    onDibujando(true)
  }

  function terminar(): void {
    setTrazo(null)
    onDibujando(false)
  }

  function ponerPin(lugar: Punto): void {
    onBranchLocationChange(lugar)
    setVista({ puntos: [lugar], zoom: ZOOM_DE_CALLE })
  }

  return (
    <div className="grid gap-3">
      <Buscador onLugar={ponerPin} />
      <Mapa
        aria-label="Mapa de la zona de reparto"
        vista={vista}
        onEstado={setMapa}
        zona={zona}
        onZona={cambiar}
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
      <div className="flex flex-wrap gap-2">
        {trazo ? (
          <>
            <Button
              disabled={trazo.length < ESQUINAS_MINIMAS}
              onClick={() => {
                onChange(trazo)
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
              <Button variant="ghost" onClick={() => onChange(null)}>
                Borrar zona
              </Button>
            )}
          </>
        )}
      </div>
      <Indicacion dibujando={trazo !== null} conPin={pin !== null} conZona={zona !== null} />
    </div>
  )
}

function vistaInicial(zona: Zona | null, pin: Punto | null): VistaDeMapa {
  const puntos = [...(zona ?? []), ...(pin ? [pin] : [])]
  return {
    puntos: puntos.length > 0 ? puntos : [centroMapaInicial()],
    zoom: pin ? ZOOM_DE_CALLE : ZOOM_DE_BARRIO,
  }
}

function Buscador({ onLugar }: { readonly onLugar: (lugar: Punto) => void }) {
  const [direccion, setDireccion] = useState('')
  const [buscando, setBuscando] = useState(false)

  async function buscar(): Promise<void> {
    if (buscando || !direccion.trim()) return
    setBuscando(true)
    const lugar = await ubicarDireccion(direccion)
    setBuscando(false)
    if (lugar) onLugar(lugar)
    else
      avisar.error('No se encontró esa dirección', { descripcion: 'Escríbela con calle, número y colonia.' })
  }

  return (
    <div className="flex gap-2 [&>:first-child]:min-w-0 [&>:first-child]:grow">
      <AddressAutocomplete
        value={direccion}
        onChange={setDireccion}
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
    </div>
  )
}

interface IndicacionProps {
  readonly dibujando: boolean
  readonly conPin: boolean
  readonly conZona: boolean
}

function Indicacion({ dibujando, conPin, conZona }: IndicacionProps) {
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
        Busca arriba la dirección de la sucursal para ver su pin y centrar el mapa.
      </p>
    )
  }
  return (
    <p className="text-sm text-muted-foreground">
      {conZona
        ? 'Arrastra los vértices para ajustar la zona. Sin zona, la sucursal no recibe pedidos a domicilio en línea.'
        : 'El pin marca la sucursal. Dibuja el área de reparto a su alrededor.'}
    </p>
  )
}
