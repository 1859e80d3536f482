/*
 * Draws the branches as a group of radio cards and reports the id that was picked. It keeps no
 * choice of its own: `elegida` decides which card is checked, and the cards come in the order of
 * `opciones`. The button to share the position appears only while no position is known and the
 * owner passes a handler for it.
 */
import { Check, Clock, LocateFixed, Navigation } from 'lucide-react'
import { useId } from 'react'
import { type OpcionSucursal, textoDistancia } from '@/ordering/entrega/opcionesSucursal.ts'
import { Button } from '@/ui/Button.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface SelectorSucursalRecogerProps {
  /**
   * Has to be sorted nearest first when `conUbicacion` is true, because the badge goes to the
   * first card without comparing distances.
   */
  readonly opciones: readonly OpcionSucursal[]
  /**
   * Null while nothing is chosen: no radio is checked and the question above the cards is shown.
   */
  readonly elegida: string | null
  readonly onElegir: (id: string) => void
  readonly onUbicar?: () => void
  readonly ubicando: boolean
  /** It is known where the customer is, so the first branch is the nearest. */
  readonly conUbicacion: boolean
  /** The id of the text that says what is wrong with the choice. */
  readonly error?: string | undefined
}

/** Where the customer comes by for the order. */
export function SelectorSucursalRecoger({
  opciones,
  elegida,
  onElegir,
  onUbicar,
  ubicando,
  conUbicacion,
  error,
}: SelectorSucursalRecogerProps) {
  // The shared name makes the radios one group, in which checking one clears the others. Being
  // unique, it keeps a second selector on the same page apart.
  const grupo = useId()
  return (
    <div className="grid gap-3">
      {!elegida && <p className="font-medium">¿En qué sucursal pasas por tu pedido?</p>}
      <div
        role="radiogroup"
        aria-label="Sucursal donde recoges"
        aria-invalid={error ? true : undefined}
        aria-describedby={error}
        className="grid gap-2.5"
      >
        {opciones.map((opcion, lugar) => {
          // `km` is null for a branch whose distance is unknown, which then gets neither badge nor
          // distance. With a first branch at 0.334 and a second at 11.12, the first shows the
          // badge and "a 334 m", the second only "a 11.1 km". The distance belongs to the address
          // line, so a branch with an empty `direccion` does not show it.
          const { id, name, direccion, abierta, horario, km, lat, lng } = opcion
          // Serves both the visible line and, in lower case, the spoken name of the radio. An
          // empty `horario` leaves the word alone, without the dot. A closed branch can still be
          // picked; only its text and colour differ.
          const estado = abierta ? 'Abierta' : 'Cerrada'
          // The radio is hidden from sight but keeps the focus, so the card shows focus and choice
          // through its `has-` classes. The link for directions stands outside the label, so that
          // following it does not act on the radio, and it needs both coordinates of the chosen
          // branch. `URLSearchParams` encodes the comma between them.
          return (
            <div
              key={id}
              className="relative rounded-xl border has-checked:border-foreground has-checked:inset-ring has-checked:inset-ring-foreground has-focus-visible:outline-2 has-focus-visible:outline-offset-2"
            >
              <label className="flex cursor-pointer gap-3 p-4">
                <input
                  type="radio"
                  name={grupo}
                  checked={id === elegida}
                  onChange={() => onElegir(id)}
                  aria-label={`${name}, ${estado.toLowerCase()}`}
                  className="sr-only"
                />
                <span className="grid min-w-0 grow gap-1">
                  <span className="flex flex-wrap items-center gap-2 font-semibold">
                    {name}
                    {lugar === 0 && conUbicacion && km !== null && (
                      <span className="rounded-full sitio-lleno px-2.5 py-0.5 text-xs">La más cercana</span>
                    )}
                  </span>
                  {direccion && (
                    <span className="text-sm text-pretty text-muted-foreground">
                      {direccion}
                      {km !== null && ` · a ${textoDistancia(km)}`}
                    </span>
                  )}
                  <span
                    className={unirClases(
                      'flex items-center gap-1.5 text-sm',
                      abierta ? 'text-success' : 'text-muted-foreground',
                    )}
                  >
                    <Clock aria-hidden className="size-3.5 shrink-0" />
                    <span>{`${estado}${horario && ` · ${horario}`}`}</span>
                  </span>
                </span>
                {id === elegida && <Check aria-hidden className="size-5 shrink-0" />}
              </label>
              {id === elegida && lat !== null && lng !== null && (
                <a
                  href={`https://www.google.com/maps/dir/?${new URLSearchParams({ api: '1', destination: `${lat},${lng}` })}`}
                  target="_blank"
                  rel="noreferrer"
                  className="-mt-2 ml-4 inline-flex min-h-11 items-center gap-1.5 text-sm font-medium underline underline-offset-4"
                >
                  <Navigation aria-hidden className="size-4" /> Cómo llegar
                </a>
              )}
            </div>
          )
        })}
      </div>
      {!conUbicacion && onUbicar && (
        <Button variant="outline" ocupado={ubicando} onClick={onUbicar} className="justify-self-start">
          {!ubicando && <LocateFixed aria-hidden />}
          <span>Ver la más cercana a mí</span>
        </Button>
      )}
    </div>
  )
}
