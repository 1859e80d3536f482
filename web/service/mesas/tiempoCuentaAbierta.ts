import { minutosDesde } from '@/core/fechas/minutosDesde.ts'

/** For how long an account has been open: "59 min", then "1 h 00". */
export function tiempoCuentaAbierta(desde: string | null | undefined, ahora: number): string | null {
  const minutos = minutosDesde(desde ?? '', ahora)
  if (Number.isNaN(minutos)) return null
  return minutos < 60
    ? `${minutos} min`
    : `${Math.floor(minutos / 60)} h ${String(minutos % 60).padStart(2, '0')}`
}
