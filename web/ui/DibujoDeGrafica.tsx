/*
 * Draws figures with recharts in two ways: as bars or lines over a row of points, or as a ring of
 * parts. For bars and lines, each point is handed to the library as its place and its values only;
 * axis marks and tooltip use that place to look up the label and note in `puntos`. A series or
 * part without a colour of its own gets one by its position. Nothing here keeps state, and amounts
 * are written by the functions the caller passes in.
 */
import type { ReactNode } from 'react'
import {
  Bar,
  BarChart,
  CartesianGrid,
  Cell,
  Line,
  LineChart,
  Pie,
  PieChart,
  type PieLabelRenderProps,
  ReferenceLine,
  Tooltip,
  XAxis,
  YAxis,
} from 'recharts'
import {
  colorDeGrafica,
  type ParteDeGrafica,
  type PuntoDeGrafica,
  type SerieDeGrafica,
} from '@/ui/datosDeGrafica.ts'

// Only charts load this file, and with it the library that draws them.

interface DibujoDeGraficaProps {
  readonly forma: 'columnas' | 'linea'
  readonly puntos: readonly PuntoDeGrafica[]
  /**
   * A series' place in this list is also the place of its figure in every point's `valores`, so
   * both must keep the same order.
   */
  readonly series: readonly SerieDeGrafica[]
  readonly escribir: (valor: number) => string
  readonly escribirEje?: (valor: number) => string
  readonly sencilla?: boolean
}

export function DibujoDeGrafica({
  forma,
  puntos,
  series,
  escribir,
  escribirEje = escribir,
  sencilla = false,
}: DibujoDeGraficaProps) {
  // A single note is enough to raise the axis from 28 to 44 pixels for all points, since `Marca`
  // writes it on a second line.
  const conNotas = puntos.some(({ nota }) => nota)
  // Points are told apart by their places, because two may have the same name.
  const datos = puntos.map(({ valores }, lugar) => ({ lugar, valores }))
  // Both kinds of chart take this frame. It fills its parent, so the parent has to have a height.
  const marco = {
    data: datos,
    responsive: true,
    accessibilityLayer: false,
    margin: { top: 8, right: 4, bottom: 0, left: 0 },
    style: { width: '100%', height: '100%' },
  }
  // Shared by both charts. A plain drawing drops grid and vertical axis and marks only the ends:
  // with 12 points, places 0 and 11.
  const ejes = (
    <>
      <CartesianGrid horizontal={!sencilla} vertical={false} stroke="hsl(var(--border))" />
      <XAxis
        dataKey="lugar"
        tickFormatter={(lugar: number) => puntos[lugar]?.etiqueta ?? ''}
        tick={({ x, y, payload }) => <Marca x={Number(x)} y={Number(y)} punto={puntos[payload.value]} />}
        height={conNotas ? 44 : 28}
        tickLine={false}
        axisLine={false}
        minTickGap={12}
        {...(sencilla && { ticks: [0, puntos.length - 1], interval: 0 })}
      />
      <YAxis
        hide={sencilla}
        width="auto"
        tickFormatter={escribirEje}
        tick={{ fill: 'hsl(var(--muted-foreground))', fontSize: 12 }}
        tickLine={false}
        axisLine={false}
      />
      <ReferenceLine y={0} stroke="hsl(var(--input))" />
      <Tooltip
        isAnimationActive={false}
        cursor={
          forma === 'linea' ? { stroke: 'hsl(var(--input))' } : { fill: 'hsl(var(--accent))', stroke: 'none' }
        }
        content={({ active, label }) => {
          // The label is the point's place, so 1 finds the second point. Without a label, Number
          // gives NaN, no point is found and nothing is shown.
          const punto = puntos[Number(label)]
          if (!active || !punto) return null
          return (
            <Globo titulo={[punto.etiqueta, punto.nota].filter(Boolean).join(' · ')}>
              {series.map(({ nombre, color }, serie) => (
                <Renglon key={nombre} nombre={nombre} color={color ?? colorDeGrafica(serie)}>
                  {escribir(punto.valores[serie] ?? 0)}
                </Renglon>
              ))}
            </Globo>
          )
        }}
      />
    </>
  )
  const deSerie = ({ nombre, color }: SerieDeGrafica, serie: number) => ({
    key: nombre,
    // A function reads the figure by position, so series names never serve as paths into the data.
    // A missing figure counts as 0, as it does in the tooltip.
    dataKey: (dato: (typeof datos)[number]) => dato.valores[serie] ?? 0,
    isAnimationActive: false,
    color: color ?? colorDeGrafica(serie),
  })
  if (forma === 'linea') {
    return (
      <LineChart {...marco}>
        {ejes}
        {series.map((serie, lugar) => {
          // React wants `key` written out rather than spread with the other props, and `color`
          // becomes the stroke here but the fill of a bar.
          const { key, color, ...resto } = deSerie(serie, lugar)
          return <Line key={key} {...resto} stroke={color} strokeWidth={2.5} dot={{ r: 3, fill: color }} />
        })}
      </LineChart>
    )
  }
  return (
    <BarChart {...marco} barGap={2} maxBarSize={40}>
      {ejes}
      {series.map((serie, lugar) => {
        const { key, color, ...resto } = deSerie(serie, lugar)
        return <Bar key={key} {...resto} fill={color} minPointSize={loQueSeVe} radius={[4, 4, 0, 0]} />
      })}
    </BarChart>
  )
}

/** The least height of a bar, in pixels: little must not look like nothing. */
const loQueSeVe = (valor: unknown) => (valor ? 2 : 0)

interface DibujoDePartesProps {
  readonly partes: readonly ParteDeGrafica[]
  readonly escribir: (valor: number) => string
  readonly porcentajes: boolean
}

export function DibujoDePartes({ partes, escribir, porcentajes }: DibujoDePartesProps) {
  // From 90 down to -270 degrees the parts run clockwise from the top, once around. With
  // percentages the ring shrinks to 74% to leave room for the labels outside it.
  return (
    <PieChart responsive accessibilityLayer={false} style={{ width: '100%', height: '100%' }}>
      <Pie
        data={partes.map(({ nombre, valor }) => ({ nombre, valor }))}
        dataKey="valor"
        nameKey="nombre"
        innerRadius="52%"
        outerRadius={porcentajes ? '74%' : '96%'}
        startAngle={90}
        endAngle={-270}
        stroke="hsl(var(--card))"
        strokeWidth={2}
        isAnimationActive={false}
        labelLine={false}
        rootTabIndex={-1}
        label={porcentajes && Porcentaje}
      >
        {partes.map(({ nombre, color }, lugar) => (
          <Cell key={nombre} fill={color ?? colorDeGrafica(lugar)} />
        ))}
      </Pie>
      <Tooltip
        isAnimationActive={false}
        content={({ active, payload }) => {
          // The hovered part is found by its name, which is also the key of its cell, so names
          // must differ within one ring.
          const parte = partes.find(({ nombre }) => nombre === payload?.[0]?.name)
          return active && parte ? <Globo titulo={parte.nombre}>{escribir(parte.valor)}</Globo> : null
        }}
      />
    </PieChart>
  )
}

function Porcentaje({ cx, cy, midAngle = 0, outerRadius, percent = 0 }: PieLabelRenderProps) {
  // Recharts counts angles counterclockwise while SVG's y grows downwards, hence the minus: a
  // middle angle of 90 gives a sine of -1, which puts the label above the centre.
  const angulo = (-midAngle * Math.PI) / 180
  const lejos = Number(outerRadius) + 17
  return (
    <text
      x={Number(cx) + lejos * Math.cos(angulo)}
      y={Number(cy) + lejos * Math.sin(angulo)}
      textAnchor="middle"
      dominantBaseline="central"
      fontSize={12}
      fill="hsl(var(--foreground))"
    >
      {Math.round(percent * 100)}%
    </text>
  )
}

interface MarcaProps {
  readonly x: number
  readonly y: number
  readonly punto: PuntoDeGrafica | undefined
}

/**
 * Repeating `x` on each line starts the note under the label instead of after it. The `dy` steps
 * add up: 10 below `y`, then 25.
 */
function Marca({ x, y, punto }: MarcaProps) {
  return (
    <text x={x} y={y} textAnchor="middle" fontSize={12} fill="hsl(var(--muted-foreground))">
      <tspan x={x} dy={10}>
        {punto?.etiqueta}
      </tspan>
      <tspan x={x} dy={15}>
        {punto?.nota}
      </tspan>
    </text>
  )
}

function Globo({ titulo, children }: { readonly titulo: string; readonly children: ReactNode }) {
  return (
    <div className="rounded-lg border bg-popover px-3 py-2 text-sm text-popover-foreground tabular-nums shadow-lg">
      <p className="font-medium">{titulo}</p>
      {children}
    </div>
  )
}

interface RenglonProps {
  readonly nombre: string
  readonly color: string
  readonly children: ReactNode
}

function Renglon({ nombre, color, children }: RenglonProps) {
  return (
    <p className="flex items-center gap-2">
      <span className="size-2.5 rounded-full" style={{ background: color }} />
      <span className="mr-auto text-muted-foreground">{nombre}</span>
      {children}
    </p>
  )
}
