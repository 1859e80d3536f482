/*
 * Keeps the folding choices as JSON under one key; reading drops values that are not booleans and
 * turns a null or undefined result into an empty record.
 */
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'
import type { GruposGuardados } from '@/core/marco/navegacion/gruposAbiertos.ts'

const CLAVE = 'pos-nav-grupos'

export function leerGruposGuardados(): GruposGuardados {
  return Object.fromEntries(
    Object.entries(recordadoJson(CLAVE) ?? {}).filter(([, abierto]) => typeof abierto === 'boolean'),
  )
}

export function guardarGrupos(grupos: GruposGuardados): void {
  recordar(CLAVE, JSON.stringify(grupos))
}
