import { fechaLocal } from '@/core/fechas/fechaLocal.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'
import { hoyParaElegir } from '@/core/fechas/hoyParaElegir.ts'
import type { RangoFechas } from '@/core/fechas/RangoFechas.ts'

/** "Hoy", "3 de enero de 2027" or "1 ene 2027 - 3 ene 2027". */
export function etiquetaRango({ from, to = from }: RangoFechas, ahora = hoyParaElegir()): string {
  if (!from || !to) return 'Seleccionar fecha'
  const dia = fechaLocal(from)
  if (dia !== fechaLocal(to)) return [from, to].map(escribir('medium')).join(' - ')
  return dia === fechaLocal(ahora) ? 'Hoy' : escribir('long')(from)
}

const escribir = (dateStyle: 'long' | 'medium') => (fecha: Date) =>
  formatoDeFecha('es-MX', { dateStyle }).format(fecha)
