import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'

const CLAVE = 'dominios-vistos'
const MAXIMO = 20

/** Domains whose good news the administrator has already opened on this device. */
export function leerDominiosVistos(): string[] {
  const guardados = recordadoJson(CLAVE)
  return Array.isArray(guardados) ? guardados.filter((host) => typeof host === 'string') : []
}

export function marcarDominiosVistos(hosts: readonly string[]): void {
  const vistos = [...new Set([...leerDominiosVistos(), ...hosts])]
  recordar(CLAVE, JSON.stringify(vistos.slice(-MAXIMO)))
}
