import { comoServicio } from '../_comun/backend.ts'
import { porTandas } from '../_comun/porTandas.ts'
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
    await porTandas(
      () => respuestaDe<{ company_id: string; host: string }[]>(comoServicio().rpc('dominios_tomar')),
      ({ company_id, host }) =>
        revisarDominio(company_id, host).catch((causa) => {
          // Somebody's records that do not answer are his to mend.
          if (!(causa instanceof Rechazo)) console.error(causa)
        }),
    )
  }
  return { ok: true }
}
