import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'

/** Where the zone's own name is not what people there call the place. */
const LUGARES: Readonly<Record<string, string>> = {
  Mexico_City: 'Ciudad de México',
  Cancun: 'Cancún',
  Mazatlan: 'Mazatlán',
  Easter: 'Isla de Pascua',
  Galapagos: 'Galápagos',
  Guayaquil: 'Ecuador continental',
  Madrid: 'Península y Baleares',
  Canary: 'Canarias',
  New_York: 'Nueva York',
  Los_Angeles: 'Los Ángeles',
  Honolulu: 'Hawái',
}

/** "13:05 · Ciudad de México": by the clock on the wall everybody knows his zone. */
export function horaEnZona(timeZone: string): string {
  const lugar = timeZone.split('/').at(-1) ?? timeZone
  const hora = formatoDeFecha('es-MX', { hour: '2-digit', minute: '2-digit', hourCycle: 'h23', timeZone })
  return `${hora.format(new Date())} · ${LUGARES[lugar] ?? lugar.replaceAll('_', ' ')}`
}
