export const periodosDeInteligencia = [
  { valor: '30d', etiqueta: '30 días', dias: 30 },
  { valor: '90d', etiqueta: '90 días', dias: 90 },
  { valor: '12m', etiqueta: '12 meses', dias: 365 },
] as const

export type PeriodoDeInteligencia = (typeof periodosDeInteligencia)[number]
