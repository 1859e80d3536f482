import { BarraAvance } from '@/ui/BarraAvance.tsx'
import { colorDeGrafica, type ParteDeGrafica } from '@/ui/datosDeGrafica.ts'

interface GraficaBarrasProps {
  /** What is measured: "Cantidad". */
  readonly medida: string
  readonly partes: readonly ParteDeGrafica[]
  readonly escribir: (valor: number) => string
}

/**
 * Things against each other, one below the other, each with its name and figure. One measure has one colour. Where it is
 * narrow the bar stands below its name, which would be cut off beside it.
 */
export function GraficaBarras({ medida, partes, escribir }: GraficaBarrasProps) {
  const mayor = Math.max(...partes.map(({ valor }) => valor))
  return (
    <div className="@container">
      <ul
        aria-label={medida}
        className="grid items-center gap-x-3 gap-y-3 text-sm @md:auto-rows-[2.5rem] @md:grid-cols-[fit-content(min(40%,16rem))_minmax(0,1fr)_auto] @md:gap-y-0"
      >
        {partes.map(({ nombre, valor, color }) => (
          <li
            key={nombre}
            title={`${nombre}\n${medida}: ${escribir(valor)}`}
            className="grid grid-cols-[minmax(0,1fr)_auto] gap-x-3 gap-y-1.5 @md:contents"
          >
            <span className="leading-tight @md:line-clamp-2 @md:text-right">{nombre}</span>
            <BarraAvance
              valor={(valor / mayor) * 100}
              color={color ?? colorDeGrafica(0)}
              className="rounded-sm bg-transparent @max-md:order-1 @max-md:col-span-2 @md:h-5 [&>div]:min-w-0.5 [&>div]:rounded-sm"
            />
            <span className="text-right font-medium tabular-nums">{escribir(valor)}</span>
          </li>
        ))}
      </ul>
    </div>
  )
}
