import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'

/** With this a screen opens again as the station that it was. */
export interface SesionEstacion {
  readonly branch: string
  readonly token: string
}

const clave = () => claveAlmacenamiento('kds-estacion', true)

export function leerSesionEstacion(): SesionEstacion | null {
  const { branch, token, pin } = (recordadoJson(clave()) ?? {}) as Record<string, unknown>
  // Older screens kept the PIN itself.
  if (pin !== undefined) borrarSesionEstacion()
  else if (typeof branch === 'string' && typeof token === 'string') return { branch, token }
  return null
}

export function guardarSesionEstacion(sesion: SesionEstacion): void {
  recordar(clave(), JSON.stringify(sesion))
}

export function borrarSesionEstacion(): void {
  recordar(clave(), null)
}
