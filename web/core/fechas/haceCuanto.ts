import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { minutosDesde } from '@/core/fechas/minutosDesde.ts'

const relativo = new Intl.RelativeTimeFormat('es')

/** How long ago a moment was, as one would say it: "hace 12 minutos". */
export function haceCuanto(momento: string, ahora = ahoraServidor()): string {
  const minutos = minutosDesde(momento, ahora)
  if (minutos < 1) return 'hace un momento'
  if (minutos < 60) return relativo.format(-minutos, 'minute')
  const horas = Math.floor(minutos / 60)
  return horas < 24 ? relativo.format(-horas, 'hour') : relativo.format(-Math.floor(horas / 24), 'day')
}
