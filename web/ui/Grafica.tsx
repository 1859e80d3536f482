import { useState } from 'react'
import { Button } from '@/ui/Button.tsx'
import { colorDeGrafica, type PuntoDeGrafica, type SerieDeGrafica } from '@/ui/datosDeGrafica.ts'
import { useDibujos } from '@/ui/dibujosDeGrafica.ts'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'

interface GraficaProps {
  readonly titulo: string
  readonly forma: 'columnas' | 'linea'
  /** What the points are: "Mes", "Hora". */
  readonly eje: string
  readonly puntos: readonly PuntoDeGrafica[]
  readonly series: readonly SerieDeGrafica[]
  readonly escribir: (valor: number) => string
  /** Writes figures beside the drawing's lines, where there is less room. */
  readonly escribirEje?: (valor: number) => string
  /** Draws no lines, and names only the first and the last point. */
  readonly sencilla?: boolean
}

/**
 * Figures over time. For whoever cannot rest a pointer on the drawing, or cannot see it, they are there as text too.
 */
export function Grafica({ titulo, eje, ...datos }: GraficaProps) {
  const dibujos = useDibujos()
  const [enTabla, setEnTabla] = useState(false)
  const conTabla = enTabla || dibujos === 'fallo'
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-3">
      <div className="flex flex-wrap items-center justify-between gap-x-4">
        <h3 className="font-semibold">{titulo}</h3>
        {/* Without network the drawing's code may not come: the figures are there all the same. */}
        {dibujos !== 'fallo' && (
          <Button variant="link" className="-my-2.5 px-0" onClick={() => setEnTabla(!enTabla)}>
            {enTabla ? 'Ver gráfica' : 'Ver tabla'}
          </Button>
        )}
      </div>
      {conTabla ? (
        <TablaDeCifras eje={eje} {...datos} />
      ) : dibujos === 'cargando' ? (
        <Esqueleto className="h-64" />
      ) : (
        <div role="img" aria-label={`${titulo}: ${comoTexto(datos)}`} className="grid gap-3">
          {datos.series.length > 1 && <Leyenda series={datos.series} />}
          <div className="h-64">
            <dibujos.DibujoDeGrafica {...datos} />
          </div>
        </div>
      )}
    </div>
  )
}

function Leyenda({ series }: Pick<GraficaProps, 'series'>) {
  return (
    <p className="flex flex-wrap gap-x-4 text-sm text-muted-foreground">
      {series.map(({ nombre, color }, lugar) => (
        <span key={nombre} className="flex items-center gap-1.5">
          <span className="size-2.5 rounded-full" style={{ background: color ?? colorDeGrafica(lugar) }} />
          {nombre}
        </span>
      ))}
    </p>
  )
}

type Cifras = Pick<GraficaProps, 'puntos' | 'series' | 'escribir'>

function comoTexto({ puntos, series, escribir }: Cifras): string {
  return puntos
    .map(({ etiqueta, valores }) => {
      const cifras = series.flatMap(({ nombre }, serie) => [
        ...(series.length > 1 ? [nombre] : []),
        escribir(valores[serie] ?? 0),
      ])
      return [etiqueta, ...cifras].join(' ')
    })
    .join(', ')
}

function TablaDeCifras({ eje, puntos, series, escribir }: Cifras & Pick<GraficaProps, 'eje'>) {
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
    <div ref={(marco) => mostrarQueSigue(marco)} tabIndex={0} className="h-64 overflow-y-auto rounded-xl">
      <Tabla>
        <thead>
          <tr>
            <CeldaTitulo>{eje}</CeldaTitulo>
            {series.map(({ nombre }) => (
              <CeldaTitulo key={nombre} className="text-right">
                {nombre}
              </CeldaTitulo>
            ))}
          </tr>
        </thead>
        <tbody>
          {puntos.map(({ etiqueta, nota, valores }, lugar) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two points may have the same name, and have nothing else
            <Fila key={lugar}>
              <Celda>{[etiqueta, nota].filter(Boolean).join(' · ')}</Celda>
              {series.map(({ nombre }, serie) => (
                <Celda key={nombre} className="text-right">
                  {escribir(valores[serie] ?? 0)}
                </Celda>
              ))}
            </Fila>
          ))}
        </tbody>
      </Tabla>
    </div>
  )
}
