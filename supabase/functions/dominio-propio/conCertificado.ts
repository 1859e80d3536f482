import { comoServicio } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'

/**
 * Answers whatever stands in front of the site and issues certificates on demand: 200 for a host that shows a restaurant.
 * Without asking it would order one for every name that anybody leads here, until the issuer refuses them all.
 */
export async function conCertificado(host: string | null): Promise<Response> {
  const puede = host && (await respuestaDe(comoServicio().rpc('certificado_permitir', { p_host: host })))
  return new Response(null, { status: puede ? 200 : 404 })
}
