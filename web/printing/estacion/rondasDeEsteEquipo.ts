import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'
import type { Comanda } from '@/printing/Comanda.ts'

// The till itself prints what it sells without network, and its print station prints what the backend holds. When only
// an answer got lost, both have the same round, and the kitchen would cook it twice.

const CLAVE = 'rondas-impresas-aqui'
const CLAVE_SIN_PAPEL = 'comandas-sin-papel'
/** More rounds than any outage lets wait. */
const RECORDADAS = 300

/** Where the station of this device keeps what it has done. */
export const claveDeEstacion = (branchId: string): string => `estacion-comandas:${branchId}`

/** Rounds whose tickets this page is about to print, or is printing. */
const saliendo = new Map<string, PromiseWithResolvers<void>>()

export function anotarRondaImpresa(ronda: string): void {
  recordar(CLAVE, JSON.stringify([...impresas(), ronda].slice(-RECORDADAS)))
  olvidarComanda(ronda)
}

/**
 * Keeps a ticket from before its round is stored until it is on paper. Where that fails, or the page ends first, it can be
 * printed again, and otherwise the branch's station does once it knows the round.
 */
export function guardarComanda(ronda: string, comanda: Comanda): void {
  saliendo.set(ronda, Promise.withResolvers())
  recordar(CLAVE_SIN_PAPEL, JSON.stringify([...sinPapel(), { ronda, comanda }].slice(-RECORDADAS)))
}

export function olvidarComanda(ronda: string): void {
  recordar(CLAVE_SIN_PAPEL, JSON.stringify(sinPapel().filter((una) => una.ronda !== ronda)))
}

/** The printer has done what it could. */
export function soltarComanda(ronda: string): void {
  saliendo.get(ronda)?.resolve()
  saliendo.delete(ronda)
}

/** Until it is known whether the round's ticket has come out here. */
export async function mientrasSale(ronda: string): Promise<void> {
  await saliendo.get(ronda)?.promise
}

export function comandaSinPapel(ronda: string): Comanda | null {
  if (saliendo.has(ronda) || seImprimioAqui(ronda)) return null
  return sinPapel().findLast((una) => una.ronda === ronda)?.comanda ?? null
}

export function seImprimioAqui(ronda: string): boolean {
  return impresas().includes(ronda)
}

/** Whether this device's station has seen to the round, or is printing it. */
export function estacionTieneRonda(branchId: string, ronda: string): boolean {
  const { hechas, empezadas } = (recordadoJson(claveDeEstacion(branchId)) ?? {}) as Record<string, unknown>
  // Each part of a round is named after it.
  return [hechas, empezadas].flat().some((parte) => typeof parte === 'string' && parte.startsWith(ronda))
}

function sinPapel(): readonly { readonly ronda: string; readonly comanda: Comanda }[] {
  const guardadas = recordadoJson(CLAVE_SIN_PAPEL)
  return Array.isArray(guardadas) ? guardadas : []
}

function impresas(): readonly string[] {
  const guardadas = recordadoJson(CLAVE)
  return Array.isArray(guardadas) ? guardadas : []
}
