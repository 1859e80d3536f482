import type { Ajustes } from './ajustes.ts'
import type { Claves } from './claves.ts'
import type { BaseDatos } from './database/base.ts'
import type { Verificador } from './identidad.ts'
import type { SinLeer } from './sinLeer.ts'

/** What every room of the server is given. */
export interface Plataforma {
  readonly ajustes: Ajustes
  readonly claves: Claves
  readonly base: BaseDatos
  readonly verificador: Verificador
  /** What the memory holds for callers. */
  readonly sinLeer: SinLeer
}
