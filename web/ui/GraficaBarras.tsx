import { BarraAvance } from '@/ui/BarraAvance.tsx'
import { colorDeGrafica, type ParteDeGrafica } from '@/ui/datosDeGrafica.ts'

interface GraficaBarrasProps {
  /** What is measured: "Cantidad". */
  readonly medida: string
  readonly partes: readonly ParteDeGrafica[]
  readonly escribir: (valor: number) => string
}

/** Things against each other, one below the other, each with its name and figure. One measure has one colour. */
export function GraficaBarras({ medida, partes, escribir }: GraficaBarrasProps) {
  const mayor = Math.max(...partes.map(({ valor }) => valor))
  return (
    <ul
      aria-label={medida}
      className="grid auto-rows-[2.5rem] grid-cols-[minmax(0,2fr)_minmax(0,3fr)_auto] items-center gap-x-3 text-sm"
    >
      {partes.map(({ nombre, valor, color }) => (
        <li key={nombre} title={`${nombre}\n${medida}: ${escribir(valor)}`} className="contents">
          <span className="line-clamp-2 text-right leading-tight">{nombre}</span>
          <BarraAvance
            valor={(valor / mayor) * 100}
            color={color ?? colorDeGrafica(0)}
            className="h-5 rounded-sm bg-transparent [&>div]:min-w-0.5 [&>div]:rounded-sm"
          />
          <span className="text-right font-medium tabular-nums">{escribir(valor)}</span>
        </li>
      ))}
    </ul>
  )
}
