import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'
import type { Estacion } from '@/kitchen/estacion/Estacion.ts'

/** With this a screen opens again as the station that it was. */
export interface SesionEstacion {
  readonly branch: string
  readonly token: string
  /** What the backend last said that it is, for a screen that is reloaded while nobody can be asked. */
  readonly estacion?: Estacion
}

const clave = () => claveAlmacenamiento('kds-estacion', true)

export function leerSesionEstacion(): SesionEstacion | null {
  const { branch, token, estacion }: Partial<SesionEstacion> = recordadoJson(clave()) ?? {}
  return branch && token ? { branch, token, ...(estacion && { estacion }) } : null
}

export function guardarSesionEstacion(sesion: SesionEstacion): void {
  recordar(clave(), JSON.stringify(sesion))
}

export function borrarSesionEstacion(): void {
  recordar(clave(), null)
}
