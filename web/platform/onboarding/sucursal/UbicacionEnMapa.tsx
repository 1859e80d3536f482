/*
 * Lets the user set the branch's coordinates, from the device's location or by typing them under
 * the advanced section. The text of both fields belongs to the parent form: each change goes up
 * through onCambio and comes back as props, from which the point, its map link and its error are
 * derived on every render. The one state kept here is the message of a failed location search.
 */
import { ChevronRight, LocateFixed } from 'lucide-react'
import { type RefObject, useId, useState } from 'react'
import {
  coordenadaEscrita,
  leerCoordenadas,
  mensajeErrorUbicacion,
  urlMapaCoordenadas,
} from '@/core/mapa/coordenadas.ts'
import { avisarDeMargen } from '@/core/movil/avisarDeMargen.ts'
import { pedirUbicacion } from '@/core/movil/pedirUbicacion.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface UbicacionEnMapaProps {
  /**
   * Text and not a number, so that a half-written entry such as '-' or '19.' can stand in the
   * field.
   */
  readonly lat: string
  readonly lng: string
  /** Whether the branch has this place already. */
  readonly guardada: boolean
  /**
   * May carry one coordinate or both, and the parent merges it into its form; a location found by
   * the device brings both at once.
   */
  readonly onCambio: (cambios: { readonly lat?: string; readonly lng?: string }) => void
  /**
   * Belongs to the parent, which uses it to open the advanced section and focus the field when the
   * coordinates are wrong.
   */
  readonly latitud: RefObject<HTMLInputElement | null>
}

/** Where the branch is, as the device finds it or as somebody writes it. */
export function UbicacionEnMapa({ lat, lng, guardada, onCambio, latitud }: UbicacionEnMapaProps) {
  const idError = useId()
  // Concerns the search by the device alone and stays until the next one starts; mistakes in typed
  // numbers come from punto.error.
  const [fallo, setFallo] = useState<string | null>(null)
  // One wrong or missing coordinate leaves both null, so the link never shows half a point.
  const punto = leerCoordenadas(lat, lng)

  const [buscando, usarUbicacionActual] = useTarea(async () => {
    setFallo(null)
    // Browsers refuse the location outside a secure context. Asking first lets the message name
    // that reason and point to typing the coordinates.
    if (!window.isSecureContext) {
      return setFallo(
        'El navegador solo comparte tu ubicación en páginas seguras (https). Escríbela en “Avanzado”.',
      )
    }
    if (!navigator.geolocation) {
      return setFallo('Tu navegador no permite compartir la ubicación. Escríbela en “Avanzado”.')
    }
    const hallado = await pedirUbicacion({
      limiteMs: 15_000,
      // Without a location the coordinates stay as they were, and this message is what the user
      // sees.
      alFallar: (codigo) => setFallo(mensajeErrorUbicacion(codigo)),
    })
    if (!hallado) return
    // Turned into text like a typed entry, with six decimals, which is about a tenth of a metre:
    // 19.4326077 becomes '19.432608'.
    onCambio({ lat: hallado.lat.toFixed(6), lng: hallado.lng.toFixed(6) })
    avisarDeMargen(hallado.margen)
  })

  // Both fields share the mark and the message, because an error can concern the pair, as when one
  // of them is left empty.
  const grados = {
    inputMode: 'decimal',
    'aria-invalid': punto.error ? true : undefined,
    'aria-describedby': idError,
  } as const

  return (
    <fieldset className="grid min-w-0 gap-4">
      <legend className="mb-1 font-semibold">Ubicación en el mapa (opcional)</legend>
      <p className="text-sm text-pretty text-muted-foreground">
        Úsalo estando en el restaurante: desde ahí se mide hasta dónde repartes. No limita a tu personal.
      </p>
      <Button
        variant="outline"
        className="justify-self-start max-sm:w-full"
        ocupado={buscando}
        onClick={usarUbicacionActual}
      >
        {!buscando && <LocateFixed aria-hidden />}
        {buscando ? 'Buscando tu ubicación…' : 'Usar mi ubicación actual'}
      </Button>
      <div aria-live="polite" className="grid gap-1 text-sm empty:-mt-4">
        {fallo && <p className="text-destructive">{fallo}</p>}
        {punto.lat !== null && punto.lng !== null && (
          <p>
            {guardada ? 'Ubicación guardada' : 'Ubicación lista, se guarda al continuar'}{' '}
            <span className="tabular-nums">
              ({punto.lat.toFixed(4)}, {punto.lng.toFixed(4)})
            </span>{' '}
            <a
              href={urlMapaCoordenadas(punto.lat, punto.lng)}
              target="_blank"
              rel="noreferrer"
              className="font-medium whitespace-nowrap text-enfasis underline underline-offset-4"
            >
              Ver en Google Maps
              <span className="sr-only"> (se abre en otra pestaña)</span>
            </a>
          </p>
        )}
      </div>
      <details className="group text-sm">
        <summary className="flex h-11 cursor-pointer list-none items-center gap-1.5 font-medium text-muted-foreground hover:text-foreground [&::-webkit-details-marker]:hidden">
          <ChevronRight aria-hidden className="size-4 transition-transform group-open:rotate-90" />
          Avanzado: escribir latitud y longitud
        </summary>
        <div className="grid grid-cols-2 gap-3 pt-2">
          <Campo etiqueta="Latitud">
            <Entrada
              {...grados}
              ref={latitud}
              placeholder="19.432608"
              value={lat}
              onChange={({ target }) => onCambio(coordenadaEscrita('lat', target.value))}
            />
          </Campo>
          <Campo etiqueta="Longitud">
            <Entrada
              {...grados}
              placeholder="-99.133209"
              value={lng}
              onChange={({ target }) => onCambio(coordenadaEscrita('lng', target.value))}
            />
          </Campo>
        </div>
        <p id={idError} aria-live="polite" className="mt-2 text-destructive empty:mt-0">
          {punto.error}
        </p>
      </details>
    </fieldset>
  )
}
