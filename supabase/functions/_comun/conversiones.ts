import { comoServicio } from './backend.ts'
import { anotarRespuesta, leerIntegracion, rechazaLaLlave } from './integraciones.ts'
import { pedirAServicio } from './pedirAServicio.ts'
import { respuestaDe } from './respuestaDe.ts'
import { sinEsperar } from './sinEsperar.ts'
import { numeroCompleto } from './sms.ts'

/** What tells the ads' service who has bought. */
export interface Comprador {
  readonly direccion: string
  readonly navegador: string | null
  readonly pagina: string | null
  /** The cookies of the restaurant's pixel. */
  readonly fbp?: unknown
  readonly fbc?: unknown
}

const TOKEN_VENCIDO = 190

/**
 * Tells the restaurant's account at Meta of a purchase on its site, at the service's address or the one in `META_URL`. It goes
 * under the order's id, by which the service knows what the pixel has told it already. Nobody waits for it, and no order
 * fails with it.
 */
export function avisarCompra(empresa: string, pedido: string, comprador: Comprador): void {
  sinEsperar(mandar(empresa, pedido, comprador))
}

async function mandar(empresa: string, pedido: string, comprador: Comprador): Promise<void> {
  const cuenta = await leerIntegracion(empresa, 'meta_capi')
  const { pixel_id, test_event_code } = cuenta?.config ?? {}
  const llave = cuenta?.llaves.access_token
  if (!cuenta?.encendida || !llave || !pixel_id) return
  if (!(await respuestaDe(comoServicio().rpc('compra_por_avisar', { p_order: pedido })))) return
  const { data, error } = await comoServicio()
    .from('orders')
    .select('total, customer_id, customer_phone, company:companies(currency)')
    .eq('id', pedido)
    .single()
    .overrideTypes<
      {
        total: number
        customer_id: string | null
        customer_phone: string | null
        company: { currency: string }
      },
      { merge: false }
    >()
  if (error) throw error
  // A guest was told that his number is used for his order alone.
  const celular = data.customer_id && data.customer_phone
  const { direccion, navegador, pagina, fbp, fbc } = comprador
  const url = new URL(
    `/v23.0/${encodeURIComponent(String(pixel_id))}/events`,
    Deno.env.get('META_URL') ?? 'https://graph.facebook.com',
  )
  const respuesta = await pedirAServicio('meta_capi', url, {
    method: 'POST',
    headers: { authorization: `Bearer ${llave}`, 'content-type': 'application/json' },
    body: JSON.stringify({
      data: [
        {
          event_name: 'Purchase',
          event_time: Math.floor(Date.now() / 1000),
          event_id: pedido,
          action_source: 'website',
          event_source_url: pagina ?? undefined,
          user_data: {
            client_ip_address: direccion || undefined,
            client_user_agent: navegador ?? undefined,
            fbp: fbp ?? undefined,
            fbc: fbc ?? undefined,
            // The service takes people's data as hashes only.
            ...(celular && { ph: [await huella(await numeroCompleto(empresa, celular))] }),
          },
          custom_data: { value: Number(data.total), currency: data.company.currency },
        },
      ],
      ...(test_event_code ? { test_event_code } : {}),
    }),
  })
  // A token that has ended is told with the status 400.
  const { error: rechazo } = Object(await respuesta.json().catch(() => null))
  const rechazada = rechazaLaLlave(respuesta.status) || Object(rechazo).code === TOKEN_VENCIDO
  if (respuesta.ok || rechazada) await anotarRespuesta(empresa, 'meta_capi', cuenta, rechazada)
  if (!respuesta.ok) throw new Error(`meta_capi answered ${respuesta.status}`)
}

async function huella(texto: string): Promise<string> {
  const bytes = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(texto))
  return Array.from(new Uint8Array(bytes), (byte) => byte.toString(16).padStart(2, '0')).join('')
}
