import type { Plataforma } from '../plataforma.ts'
import type { Correos } from './correos.ts'
import type { Direcciones } from './direcciones.ts'
import type { Sesiones } from './sesiones.ts'

/** What the routes of this room stand on. */
export interface Servicios {
  readonly plataforma: Plataforma
  readonly direcciones: Direcciones
  readonly sesiones: Sesiones
  readonly correos: Correos
}
