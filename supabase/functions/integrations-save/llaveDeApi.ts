/*
 * Maps the two key actions to the database functions that carry them out, for a company that the
 * caller has already established.
 */
import { comoServicio } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'

type Accion = (empresa: string, cuerpo: Readonly<Record<string, unknown>>) => Promise<object>

/** What the administration does with the key for the restaurant's other systems. */
export const llaveDeApi: Readonly<Record<'api_key_generate' | 'api_key_revoke', Accion>> = {
  // Missing scopes go as null, because undefined would drop out of the JSON.
  api_key_generate: (empresa, { scopes }) =>
    respuestaDe<object>(
      comoServicio().rpc('api_generar_llave', { p_company: empresa, p_alcances: scopes ?? null }),
    ),
  api_key_revoke: (empresa) =>
    respuestaDe<object>(comoServicio().rpc('api_revocar_llave', { p_company: empresa })),
}
