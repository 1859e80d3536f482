import { ErrorDeServicio, pedirAServicio } from '../_comun/pedirAServicio.ts'
import { Rechazo } from '../_comun/servir.ts'

const TIPOS = { A: 1, NS: 2, CNAME: 5, TXT: 16, AAAA: 28 } as const
type Tipo = keyof typeof TIPOS

interface RespuestaDns {
  readonly Status?: number
  readonly Answer?: readonly { readonly type?: number; readonly data?: string }[]
}

const SIN_TAL_NOMBRE = 3

/** Whether there is a service to ask, which `DOMINIOS_DNS` names: DNS over HTTPS with answers in JSON. */
export const hayDns = (): boolean => Boolean(Deno.env.get('DOMINIOS_DNS'))

/**
 * The records of a name by their kinds, with those of the names that it leads to. They were written by whoever runs the
 * domain: nothing may be connected to because they say so.
 */
export async function consultarDns(nombre: string, tipo: Tipo): Promise<Readonly<Record<Tipo, string[]>>> {
  const url = new URL(Deno.env.get('DOMINIOS_DNS') ?? '')
  url.searchParams.set('name', nombre)
  url.searchParams.set('type', tipo)
  const respuesta = await pedirAServicio('The DNS service', url, {
    headers: { accept: 'application/dns-json' },
  })
  const leida = (respuesta.ok && (await respuesta.json().catch(() => null))) as RespuestaDns | null
  if (!leida) {
    throw new ErrorDeServicio(
      `DOMINIOS_DNS is no DNS service with answers in JSON (it gave ${respuesta.status})`,
    )
  }
  const { Status, Answer = [] } = leida
  if (Status !== 0 && Status !== SIN_TAL_NOMBRE) {
    throw new Rechazo('El DNS de tu dominio no contesta bien. Espera unos minutos y vuelve a intentarlo.')
  }
  const de = (clase: Tipo) =>
    Answer.filter(({ type }) => type === TIPOS[clase]).map(({ data = '' }) =>
      clase === 'TXT' ? unirTexto(data) : data.toLowerCase().replace(/\.$/, ''),
    )
  return { A: de('A'), NS: de('NS'), CNAME: de('CNAME'), TXT: de('TXT'), AAAA: de('AAAA') }
}

/** A long text comes in several pieces, each between quotes. */
function unirTexto(dato: string): string {
  const piezas = [...dato.matchAll(/"((?:[^"\\]|\\.)*)"/g)].map(([, pieza]) => pieza)
  return (piezas.length > 0 ? piezas.join('') : dato).trim()
}
