/*
 * Shows the menu as a searchable list with plus and minus buttons for each dish. It holds no
 * state: search text and selection come from the parent, and each change goes back up through the
 * callbacks, to return as new props. Searching narrows only what is listed, so a dish chosen
 * earlier stays selected when the text no longer matches it.
 */
import { Minus, Plus } from 'lucide-react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { buscarPlatillos, cambiarCantidad, type Platillo, type Seleccion } from '@/pos/consumo/consumos.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { EntradaBusqueda } from '@/ui/EntradaBusqueda.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface ElegirPlatillosProps {
  /** None while they load. */
  readonly platillos: readonly Platillo[] | undefined
  readonly busqueda: string
  readonly onBusqueda: (texto: string) => void
  readonly seleccion: Seleccion
  readonly onSeleccion: (seleccion: Seleccion) => void
}

/** The menu to pick from. Its height stays while one searches, so that the buttons below do not move. */
export function ElegirPlatillos({
  platillos,
  busqueda,
  onBusqueda,
  seleccion,
  onSeleccion,
}: ElegirPlatillosProps) {
  // Stays undefined while the menu loads, which shows the placeholders; an empty array means that
  // the search found nothing. buscarPlatillos returns 40 dishes at most, so a longer menu has to
  // be searched to reach the rest.
  const hallados = platillos && buscarPlatillos(platillos, busqueda)
  return (
    <div className="overflow-hidden rounded-xl border">
      <EntradaBusqueda
        aria-label="Buscar platillo o bebida"
        placeholder="Buscar platillo o bebida"
        valor={busqueda}
        onCambio={onBusqueda}
        className="border-b [&>input]:rounded-none [&>input]:border-0"
      />
      <ul className="h-[clamp(14rem,100dvh-34rem,30rem)] divide-y overflow-y-auto overscroll-contain">
        {hallados?.map(({ id, name, price }) => {
          // A dish never touched has no entry, which counts as zero and hides the minus button and
          // the number.
          const cuantos = seleccion[id] ?? 0
          // Builds a new selection from the one in this render and leaves the old one untouched.
          // Minus on a dish with 1 leaves it at 0, and its highlight and minus button go away.
          const cambiar = (cambio: 1 | -1) => onSeleccion(cambiarCantidad(seleccion, id, cambio))
          return (
            <li
              key={id}
              className={unirClases('flex items-center gap-1 py-1 pr-1 pl-3', cuantos > 0 && 'bg-enfasis/6')}
            >
              <p className="min-w-0 flex-1 text-sm">
                {name}{' '}
                <span className="text-muted-foreground tabular-nums">{formatearMoneda(price, 'corto')}</span>
              </p>
              {cuantos > 0 && (
                <>
                  <BotonIcono icono={Minus} etiqueta={`Quitar ${name}`} onClick={() => cambiar(-1)} />
                  <output className="min-w-6 text-center font-semibold tabular-nums">{cuantos}</output>
                </>
              )}
              <BotonIcono icono={Plus} etiqueta={`Agregar ${name}`} onClick={() => cambiar(1)} />
            </li>
          )
        })}
        {hallados?.length === 0 && (
          <li className="px-3 py-10 text-center text-sm text-muted-foreground">Sin resultados.</li>
        )}
        {!hallados && (
          <li className="grid gap-2 p-3">
            <Esqueleto className="h-9" />
            <Esqueleto className="h-9" />
            <Esqueleto className="h-9" />
          </li>
        )}
      </ul>
    </div>
  )
}
