import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { minutosDesde } from '@/core/fechas/minutosDesde.ts'

/** How long ago something happened: "12min", "3h", "2d". */
export function antiguedadCorta(instante: string, ahora = ahoraServidor()): string {
  const minutos = minutosDesde(instante, ahora)
  if (minutos < 60) return `${minutos}min`
  const horas = Math.floor(minutos / 60)
  return horas < 24 ? `${horas}h` : `${Math.floor(horas / 24)}d`
}
