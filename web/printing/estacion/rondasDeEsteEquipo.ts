import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'

// The till itself prints what it sells without network, and its print station prints what the backend holds. When only
// an answer got lost, both have the same round, and the kitchen would cook it twice.

const CLAVE = 'rondas-impresas-aqui'
/** More rounds than any outage lets wait: what is forgotten here is printed again. */
const RECORDADAS = 1_000

/** Where the station of this device keeps what it has done. */
export const claveDeEstacion = (branchId: string): string => `estacion-comandas:${branchId}`

/** The tickets that this page sees to. */
const saliendo = new Map<string, Promise<unknown>>()
/** Rounds that it has tried to print in vain. */
const fallidas = new Set<string>()

const candado = (ronda: string) => `tavrix-comanda-${ronda}`

export function anotarRondaImpresa(ronda: string): void {
  recordar(CLAVE, JSON.stringify([...impresas(), ronda].slice(-RECORDADAS)))
}

export function anotarRondaFallida(ronda: string): void {
  fallidas.add(ronda)
}

/** Sees to a round's ticket. The queue, of whichever tab, brings the round only then: sent before, it would be printed twice. */
export async function sacarComanda<Dicho>(ronda: string, tarea: () => Promise<Dicho>): Promise<Dicho> {
  const salida = navigator.locks ? navigator.locks.request(candado(ronda), {}, tarea) : tarea()
  saliendo.set(ronda, salida)
  try {
    return await salida
  } finally {
    saliendo.delete(ronda)
  }
}

/** Until it is known whether the round's ticket has come out here. Over plain http browsers tell of their own tab alone. */
export async function mientrasSale(ronda: string): Promise<void> {
  if (navigator.locks) await navigator.locks.request(candado(ronda), {}, () => {})
  else await saliendo.get(ronda)
}

/**
 * Where this device prints a round, whether nothing says that it has: `quizas` where its page ended meanwhile. A power cut takes
 * the last seconds of what is noted here, so a round counts as printed by its note alone.
 */
export function faltaEnPapel({ branch_id, batch_id, imprime_sucursal }: RondaPropia): 'si' | 'quizas' | 'no' {
  if (imprime_sucursal || saliendo.has(batch_id) || seImprimioAqui(batch_id)) return 'no'
  if (estacionTieneRonda(branch_id, batch_id)) return 'no'
  return fallidas.has(batch_id) ? 'si' : 'quizas'
}

interface RondaPropia {
  readonly branch_id: string
  readonly batch_id: string
  readonly imprime_sucursal?: boolean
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

function impresas(): readonly string[] {
  const guardadas = recordadoJson(CLAVE)
  return Array.isArray(guardadas) ? guardadas : []
}
