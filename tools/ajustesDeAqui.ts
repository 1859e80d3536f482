import { existsSync } from 'node:fs'
import { type Ajustes, leerAjustes } from '../server/ajustes.ts'
import { dominioDe } from '../server/dominioDe.ts'

/**
 * The installation's settings: those of the environment, then those that the file `.env` holds, one a line. What is built
 * from here on names the domain of its public address.
 */
export function ajustesDeAqui(): Ajustes {
  if (existsSync('.env')) process.loadEnvFile('.env')
  const ajustes = leerAjustes(process.env)
  if (ajustes.sitio) process.env.VITE_DOMINIO_RAIZ = dominioDe(ajustes.sitio.hostname)
  return ajustes
}
