import { cuantos } from '@/core/texto/cuantos.ts'

/** How long ago a print station was heard of. */
export function tiempoSinSenal(momento: string, ahora: number): string {
  const minutos = Math.round((ahora - Date.parse(momento)) / 60_000)
  if (minutos < 1) return 'hace un momento'
  if (minutos < 60) return `hace ${minutos} min`
  if (minutos < 1_440) return `hace ${Math.round(minutos / 60)} h`
  return `hace ${cuantos(Math.round(minutos / 1_440), 'día')}`
}
