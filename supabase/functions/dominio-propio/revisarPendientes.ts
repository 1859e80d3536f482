import { comoServicio } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { Rechazo } from '../_comun/servir.ts'
import { hayDns } from './consultarDns.ts'
import { revisarDominio } from './revisarDominio.ts'

/**
 * Looks after the domains whose turn has come, without anybody at their page. Whoever may call this: only what is due is
 * done, and nothing is told.
 */
export async function revisarPendientes(): Promise<object> {
  if (hayDns()) {
    const tomados = await respuestaDe<{ company_id: string; host: string }[]>(
      comoServicio().rpc('dominios_tomar'),
    )
    const hechos = await Promise.allSettled(
      tomados.map(({ company_id, host }) => revisarDominio(company_id, host)),
    )
    for (const hecho of hechos) {
      // Somebody's records that do not answer are his to mend.
      if (hecho.status === 'rejected' && !(hecho.reason instanceof Rechazo)) console.error(hecho.reason)
    }
  }
  return { ok: true }
}
