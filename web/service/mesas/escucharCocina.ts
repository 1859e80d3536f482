import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { anunciarCocina } from '@/service/mesas/anunciarCocina.ts'

/** What was finished longer ago is cold, or somebody has taken it along. */
const RECIENTE_MS = 15 * 60_000

/** Calls the waiter for each round that the kitchen finishes from now on. */
export function escucharCocina(branchId: string) {
  const desde = ahoraServidor()
  const dichas = new Set<string>()
  return {
    /** The last question had no answer. */
    sinRespuesta: false,
    async preguntar(): Promise<void> {
      const p_desde = new Date(Math.max(desde, ahoraServidor() - RECIENTE_MS)).toISOString()
      const { data, error } = await rpcSeguro('rondas_listas', { p_branch: branchId, p_desde })
      this.sinRespuesta = error !== null
      // One that was taken up again is news once more when it is done.
      const nuevas = (data ?? []).filter(({ ronda, lista_en }) => !dichas.has(`${ronda} ${lista_en}`))
      for (const { ronda, lista_en } of nuevas) dichas.add(`${ronda} ${lista_en}`)
      if (nuevas.length > 0) anunciarCocina(nuevas)
    },
  }
}
