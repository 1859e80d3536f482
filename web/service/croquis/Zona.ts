import type { Fila } from '@/core/backend/Fila.ts'

/** An area of the restaurant as it lies on the floor plan. */
export type Zona = Fila<'floor_plan_areas'>

/** What somebody chooses of an area. */
export type AspectoZona = Pick<Zona, 'name' | 'color' | 'shape'>

export const COLORES_AREA = [
  '#3B82F6',
  '#10B981',
  '#F59E0B',
  '#EF4444',
  '#8B5CF6',
  '#EC4899',
  '#06B6D4',
  '#84CC16',
  '#F97316',
  '#6366F1',
] as const

export const FORMAS = [
  { valor: 'rectangle', etiqueta: 'Rectángulo' },
  { valor: 'circle', etiqueta: 'Círculo' },
] as const

export const ASPECTO_INICIAL: AspectoZona = { name: '', color: COLORES_AREA[0], shape: 'rectangle' }
