import type { ReactNode } from 'react'
import { colorDeGrafica, type ParteDeGrafica } from '@/ui/datosDeGrafica.ts'
import { useDibujos } from '@/ui/dibujosDeGrafica.ts'
import { Esqueleto } from '@/ui/Esqueleto.tsx'

interface ParteExplicada extends ParteDeGrafica {
  readonly icono?: ReactNode
  /** What else is to be said of the part: "12 ventas". */
  readonly nota?: ReactNode
}

interface GraficaPartesProps {
  /** In the order in which they are drawn. */
  readonly partes: readonly ParteExplicada[]
  readonly escribir: (valor: number) => string
  /** Whether each part tells its share of the whole. */
  readonly porcentajes?: boolean
}

/** Shows of what a whole is made: a ring, and beside it each part with its figure. */
export function GraficaPartes({ partes, escribir, porcentajes = false }: GraficaPartesProps) {
  const dibujos = useDibujos()
  return (
    <div className="flex flex-wrap items-center gap-x-8 gap-y-4">
      {dibujos === 'cargando' && <Esqueleto className="mx-auto size-52 rounded-full" />}
      {typeof dibujos === 'object' && (
        <div aria-hidden className="mx-auto size-52">
          <dibujos.DibujoDePartes partes={partes} escribir={escribir} porcentajes={porcentajes} />
        </div>
      )}
      <ul className="grid min-w-72 flex-1 grid-cols-1 gap-2.5 text-sm">
        {partes.map(({ nombre, valor, color, icono, nota }, lugar) => (
          <li key={nombre} className="flex items-center gap-2.5 max-[17rem]:flex-wrap [&_svg]:size-4">
            <span
              aria-hidden
              className="size-3 shrink-0 rounded-full"
              style={{ background: color ?? colorDeGrafica(lugar) }}
            />
            {icono}
            <span className="min-w-0 flex-1 truncate max-[17rem]:min-w-1/2 max-[17rem]:whitespace-normal">
              {nombre}
            </span>
            <span className="ml-auto text-right tabular-nums">
              <span className="font-medium">{escribir(valor)}</span>
              {nota && <span className="text-muted-foreground"> · {nota}</span>}
            </span>
          </li>
        ))}
      </ul>
    </div>
  )
}
