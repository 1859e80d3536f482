import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { urlResenaValida } from '@/core/enlaces/urlResenaValida.ts'
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'

/** A branch's review link, or that it has none, and when that was learnt. */
interface ResenaGuardada {
  readonly url: string | null
  /** Milliseconds since 1970. */
  readonly at: number
}

const enMemoria = new Map<string, ResenaGuardada>()

const clave = (branchId: string) => claveAlmacenamiento(`resena-${branchId}`, true)

/** What this page has learnt. */
export function resenaEnMemoria(branchId: string): ResenaGuardada | undefined {
  return enMemoria.get(branchId)
}

/** What this device remembers, however old. */
export function leerResenaGuardada(branchId: string): ResenaGuardada | null {
  const guardada = recordadoJson(clave(branchId))
  if (!guardada) return null
  const { url, at } = guardada as Record<string, unknown>
  return { url: typeof url === 'string' ? urlResenaValida(url) : null, at: Number(at) || 0 }
}

export function guardarResena(branchId: string, url: string | null): void {
  const resena: ResenaGuardada = { url, at: Date.now() }
  enMemoria.set(branchId, resena)
  recordar(clave(branchId), JSON.stringify(resena))
}

/** The link as far as it can be told without asking anybody. */
export function urlResenaEnCache(branchId: string | null | undefined): string | null {
  if (!branchId) return null
  return enMemoria.get(branchId)?.url ?? leerResenaGuardada(branchId)?.url ?? null
}
