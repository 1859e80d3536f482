import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'

// A moment as a `datetime-local` field holds it, on the clock of the branch: `YYYY-MM-DDTHH:mm`.

export function fechaYHoraEnZona(momento: string | number, zona = zonaHorariaActiva()): string {
  // Sweden writes its dates this way.
  const escrita = formatoDeFecha('sv-SE', { dateStyle: 'short', timeStyle: 'short', timeZone: zona })
  return escrita.format(new Date(momento)).replace(' ', 'T')
}

/** The moment that a field names; null while it names none. */
export function momentoDeFechaYHora(escrita: string, zona = zonaHorariaActiva()): string | null {
  const enUtc = Date.parse(`${escrita}Z`)
  if (Number.isNaN(enUtc)) return null
  const adelanto = (momento: number) => Date.parse(`${fechaYHoraEnZona(momento, zona)}Z`) - momento
  // Asked twice: where the clocks change that day, the first answer may be that of the other side.
  return new Date(enUtc - adelanto(enUtc - adelanto(enUtc))).toISOString()
}
