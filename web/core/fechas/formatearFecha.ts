import { localeEmpresa } from '@/core/empresa/empresaActual.ts'
import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'

/** A date as the restaurant's people write it, in the time zone of the branch. What is no date shows as nothing. */
export function formatearFecha(
  fecha: Date | string | number,
  opciones: Intl.DateTimeFormatOptions = { dateStyle: 'medium' },
): string {
  const momento = typeof fecha === 'string' ? fechaDeTexto(fecha) : new Date(fecha)
  if (Number.isNaN(momento.getTime())) return ''
  return formatoDeFecha(localeEmpresa(), { timeZone: zonaHorariaActiva(), ...opciones }).format(momento)
}
