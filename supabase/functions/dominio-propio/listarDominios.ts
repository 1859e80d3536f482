/*
 * Builds the list of domains for a restaurant's administration. It reads the rows and the CNAME
 * target at the same time, then turns each row into an object with the record to set, the proof of
 * ownership and the guide that the last check stored. The target lookup and the TXT record are
 * exported because adding and checking a domain use them too.
 */
import { comoServicio } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { hayDns } from './consultarDns.ts'
import { comoSeEscribe, raizDe } from './leerHost.ts'
import { type Guia, nombreDelTxt } from './revisarDns.ts'

interface Fila {
  readonly host: string
  readonly estado: string
  readonly principal: boolean
  readonly verified_at: string | null
  readonly error: string | null
  readonly txt_valor: string
  readonly revision: { readonly guia: Guia } | null
}

export const destinoDe = (empresa: string): Promise<string> =>
  respuestaDe<string>(comoServicio().rpc('dominio_destino', { p_company: empresa }))

/** All domains of a restaurant, as its administration sees them. */
export async function listarDominios(empresa: string): Promise<object> {
  // Rows in the state reto stay out of the list. The second order, by host, settles ties between
  // rows created at the same moment.
  const [destino, filas] = await Promise.all([
    destinoDe(empresa),
    respuestaDe<Fila[]>(
      comoServicio()
        .from('company_domains')
        .select('host, estado, principal, verified_at, error, txt_valor, revision')
        .eq('company_id', empresa)
        .neq('estado', 'reto')
        .order('created_at')
        .order('host'),
    ),
  ])
  return { configurado: hayDns(), dominios: filas.map((fila) => presentar(fila, destino)) }
}

function presentar(fila: Fila, destino: string): object {
  const { host, estado, principal, error, txt_valor, revision } = fila
  // Ownership follows from the date alone, not from estado: a proven domain can still be pendiente
  // or in error.
  const verificado = fila.verified_at !== null
  return {
    host: comoSeEscribe(host),
    estado,
    principal,
    verificado,
    ...(error && { error }),
    dns: { tipo: 'CNAME', nombre: nombreEnZona(host), destino },
    propiedad: { verificada: verificado, registro: registroTxt(host, txt_valor) },
    ...(revision && {
      guia: {
        ...revision.guia,
        raiz: { ...revision.guia.raiz, host: comoSeEscribe(revision.guia.raiz.host) },
      },
    }),
  }
}

/** The record by which a restaurant proves that it runs a domain. */
export const registroTxt = (host: string, valor: string): object => ({
  tipo: 'TXT',
  nombre: nombreEnZona(nombreDelTxt(host)),
  valor,
  nombre_completo: nombreDelTxt(host),
})

/** A name as the provider's panel wants it: the domain itself comes behind by itself. */
const nombreEnZona = (nombre: string): string => nombre.slice(0, -raizDe(nombre).length - 1) || '@'
