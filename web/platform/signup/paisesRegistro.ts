interface PaisRegistro {
  readonly code: string
  readonly name: string
  readonly timezone: string
  readonly currency: string
  readonly locale: string
  readonly tax_rate: number
}

const pais = (
  code: string,
  name: string,
  timezone: string,
  currency: string,
  tax_rate: number,
): PaisRegistro => ({ code, name, timezone, currency, locale: `es-${code}`, tax_rate })

const MEXICO = pais('MX', 'México', 'America/Mexico_City', 'MXN', 0.16)

/** Where a restaurant can sign up, and what it begins with there. The backend knows the same ones. */
export const PAISES_REGISTRO: readonly PaisRegistro[] = [
  MEXICO,
  pais('CO', 'Colombia', 'America/Bogota', 'COP', 0.19),
  pais('PE', 'Perú', 'America/Lima', 'PEN', 0.18),
  pais('CL', 'Chile', 'America/Santiago', 'CLP', 0.19),
  pais('AR', 'Argentina', 'America/Argentina/Buenos_Aires', 'ARS', 0.21),
  pais('EC', 'Ecuador', 'America/Guayaquil', 'USD', 0.15),
  pais('GT', 'Guatemala', 'America/Guatemala', 'GTQ', 0.12),
  pais('CR', 'Costa Rica', 'America/Costa_Rica', 'CRC', 0.13),
  pais('DO', 'República Dominicana', 'America/Santo_Domingo', 'DOP', 0.18),
  pais('ES', 'España', 'Europe/Madrid', 'EUR', 0.1),
  pais('US', 'Estados Unidos', 'America/Chicago', 'USD', 0),
]

/** A code that is not offered gives Mexico. */
export const paisRegistro = (code: string): PaisRegistro =>
  PAISES_REGISTRO.find((uno) => uno.code === (code || 'MX').toUpperCase()) ?? MEXICO
