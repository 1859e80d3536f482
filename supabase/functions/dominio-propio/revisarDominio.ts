import { comoServicio } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { Rechazo } from '../_comun/servir.ts'
import { hayDns } from './consultarDns.ts'
import { comoSeEscribe, raizDe } from './leerHost.ts'
import { destinoDe, registroTxt } from './listarDominios.ts'
import { probarSitio } from './probarSitio.ts'
import { type Guia, leerTxt, revisarDns } from './revisarDns.ts'

/** Several open pages ask at the same time; the records do not change from one second to the next. */
const FRESCA_MS = 1_000

const DE_OTRO =
  'Otra cuenta ya demostró que este dominio es suyo. Si ahora es tuyo, borra de su DNS el registro TXT de esa cuenta y deja solo el tuyo.'

type Prueba = 'propio' | 'ajeno' | 'sin_prueba'

interface Conversion {
  readonly de: string
  readonly a: string
}

/** Puts a domain into the restaurant's list. Where another one has it there, the domain's own records decide. */
export async function agregarDominio(empresa: string, pedido: string): Promise<Conversion | undefined> {
  // A bare domain cannot lead to another name by its records, which are the only ones that never have to change.
  const host = pedido === raizDe(pedido) ? `www.${pedido}` : pedido
  const { disputado, codigo } = await respuestaDe<{ disputado: boolean; codigo: string }>(
    comoServicio().rpc('dominio_pedir', { p_company: empresa, p_host: host }),
  )
  const prueba = disputado ? await demostrar(empresa, host) : 'propio'
  if (prueba === 'ajeno') throw new Rechazo(DE_OTRO, { estado: 409 })
  if (prueba === 'sin_prueba') {
    const escrito = comoSeEscribe(host)
    throw new Rechazo(`Otra cuenta ya pidió ${escrito}. Demuestra que el dominio es tuyo para conectarlo.`, {
      estado: 409,
      datos: { reto: { host: escrito, registro: registroTxt(host, codigo) } },
    })
  }
  // The domain is in the list, and looked up again from there.
  await revisarDominio(empresa, host).catch(console.error)
  return host === pedido ? undefined : { de: comoSeEscribe(pedido), a: comoSeEscribe(host) }
}

async function demostrar(empresa: string, host: string): Promise<Prueba> {
  const textos = hayDns() ? await leerTxt(host) : null
  return respuestaDe<Prueba>(
    comoServicio().rpc('dominio_demostrar', { p_company: empresa, p_host: host, p_txt: textos }),
  )
}

/** Looks a domain's records up and tries the site there. What it finds is kept for whoever looks at the list. */
export async function revisarDominio(empresa: string, host: string): Promise<void> {
  const [fila] = await respuestaDe<
    { estado: string; error: string | null; revision: { en: number } | null }[]
  >(
    comoServicio()
      .from('company_domains')
      .select('estado, revision')
      .eq('company_id', empresa)
      .eq('host', host)
      .neq('estado', 'reto'),
  )
  if (!fila || !hayDns() || Date.now() - (fila.revision?.en ?? 0) < FRESCA_MS) return
  const destino = await destinoDe(empresa)
  const [prueba, dns] = await Promise.all([demostrar(empresa, host), revisarDns(host, destino)])
  const suyo = prueba === 'propio'
  const entrada = new URL(Deno.env.get('DOMINIOS_ENTRADA') ?? `https://${destino}`)
  const probar = async (nombre: string, apunta: boolean | undefined) =>
    suyo && apunta ? probarSitio(nombre, entrada) : { certificado: false, responde: false }
  const [sitio, raiz] = await Promise.all([
    probar(host, dns.dns.ok),
    probar(dns.raiz.host, dns.raiz.aplica && dns.raiz.dns?.ok),
  ])
  const guia: Guia = {
    ...dns,
    sitio: sitio.responde,
    raiz: { ...dns.raiz, ok: !dns.raiz.aplica || raiz.responde, http: raiz.responde },
  }
  const hallado = comoServicio()
    .from('company_domains')
    .update({
      ...estadoDe(fila.estado, prueba, dns.dns.ok, sitio.certificado),
      revision: { en: Date.now(), guia },
    })
    .eq('company_id', empresa)
    .eq('host', host)
  // Somebody else may have proved meanwhile that it is his: what was found holds no more then.
  await respuestaDe(suyo ? hallado.not('verified_at', 'is', null) : hallado.is('verified_at', null))
}

function estadoDe(antes: string, prueba: Prueba, apunta: boolean, certificado: boolean) {
  if (prueba === 'ajeno') return { estado: 'error', error: DE_OTRO }
  if (prueba === 'propio' && apunta && certificado) return { estado: 'activo', error: null }
  const seFue = prueba === 'propio' && !apunta && (antes === 'activo' || antes === 'error')
  return seFue
    ? { estado: 'error', error: 'Tu dominio dejó de apuntar a Tavrix. Revisa los registros del paso 2.' }
    : { estado: 'pendiente', error: null }
}
