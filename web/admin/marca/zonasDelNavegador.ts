const MAS_USADAS = [
  'America/Mexico_City',
  'America/Tijuana',
  'America/Cancun',
  'America/Monterrey',
  'America/Bogota',
  'America/Lima',
  'America/Santiago',
  'America/Argentina/Buenos_Aires',
  'Europe/Madrid',
]

/** The zones that this browser knows; older ones use them and cannot list them. */
export function zonasDelNavegador(): readonly string[] {
  const todas = Intl.supportedValuesOf?.('timeZone') ?? []
  return todas.length > 0 ? todas : MAS_USADAS
}
