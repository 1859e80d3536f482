import { useState } from 'react'
import { useAhora } from '@/core/conexion/useAhora.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'

/** A form's date: today, until somebody picks another. One left open overnight would write this morning's rent on yesterday. */
export function useFechaPorElegir(hoy = fechaHoyEnZona) {
  const [elegida, elegir] = useState<string | null>(null)
  useAhora(60_000)
  return [elegida ?? hoy(), elegir] as const
}
