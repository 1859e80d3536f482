import { localeEmpresa } from '@/core/empresa/empresaActual.ts'
import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { esFechaSola, fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'

/** A date as the restaurant's people write it, in the time zone of the branch. What is no date shows as nothing. */
export function formatearFecha(
  fecha: Date | string | number,
  opciones: Intl.DateTimeFormatOptions = { dateStyle: 'medium' },
): string {
  const momento = typeof fecha === 'string' ? fechaDeTexto(fecha) : new Date(fecha)
  if (Number.isNaN(momento.getTime())) return ''
  // A bare date is noon on this device, which may be yesterday where the branch stands.
  const timeZone = esFechaSola(fecha) ? undefined : zonaHorariaActiva()
  return formatoDeFecha(localeEmpresa(), { timeZone, ...opciones }).format(momento)
}
