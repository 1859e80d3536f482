import { existsSync } from 'node:fs'
import { type Ajustes, leerAjustes } from '../server/ajustes.ts'

/** The installation's settings: those of the environment, then those that the file `.env` holds, one a line. */
export function ajustesDeAqui(): Ajustes {
  if (existsSync('.env')) process.loadEnvFile('.env')
  return leerAjustes(process.env)
}
