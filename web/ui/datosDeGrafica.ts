export interface SerieDeGrafica {
  readonly nombre: string
  readonly color?: string
}

export interface PuntoDeGrafica {
  readonly etiqueta: string
  /** A second line below the name. */
  readonly nota?: string
  /** One value for each series. */
  readonly valores: readonly number[]
}

export interface ParteDeGrafica {
  readonly nombre: string
  readonly valor: number
  readonly color?: string
}

/** The theme's colours in turn, from 0 on. */
export const colorDeGrafica = (lugar: number): string => `var(--grafica-${(lugar % 5) + 1})`
