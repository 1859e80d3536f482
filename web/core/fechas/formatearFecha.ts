import { localeEmpresa } from '@/core/empresa/empresaActual.ts'
import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { esFechaSola, fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'

const FORMAS = {
  /** "17:30" */
  hora: { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' },
  /** "5 ene 2027, 17:30", or as the restaurant writes it */
  momento: { dateStyle: 'medium', timeStyle: 'short' },
} as const satisfies Record<string, Intl.DateTimeFormatOptions>

/** A date as the restaurant's people write it, in the time zone of the branch. What is no date shows as nothing. */
export function formatearFecha(
  fecha: Date | string | number,
  como: Intl.DateTimeFormatOptions | keyof typeof FORMAS = { dateStyle: 'medium' },
): string {
  const momento = typeof fecha === 'string' ? fechaDeTexto(fecha) : new Date(fecha)
  if (Number.isNaN(momento.getTime())) return ''
  // A bare date is noon on this device, which may be yesterday where the branch stands.
  const timeZone = esFechaSola(fecha) ? undefined : zonaHorariaActiva()
  const opciones = typeof como === 'string' ? FORMAS[como] : como
  return formatoDeFecha(localeEmpresa(), { timeZone, ...opciones }).format(momento)
}
