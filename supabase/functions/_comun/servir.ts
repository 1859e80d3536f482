import { AsyncLocalStorage } from 'node:async_hooks'

interface DatosDeRechazo {
  readonly estado?: number
  /** The code by which the client tells this refusal from others. */
  readonly codigo?: string
  /** What else the answer brings, for a client that can do something about the refusal. */
  readonly datos?: object
}

/** A refusal whose text is for the person who asked. */
export class Rechazo extends Error {
  readonly estado: number
  readonly codigo: string | undefined
  readonly datos: object | undefined

  constructor(mensaje: string, { estado = 400, codigo, datos }: DatosDeRechazo = {}) {
    super(mensaje)
    this.estado = estado
    this.codigo = codigo
    this.datos = datos
  }
}

/** For a token that the database no longer takes. By its status the client renews the token and asks again. */
export const sesionTerminada = new Rechazo('Tu sesión terminó: vuelve a entrar.', { estado: 401 })

const cabeceras = {
  'access-control-allow-origin': '*',
  'access-control-allow-headers':
    'authorization, x-client-info, apikey, content-type, x-tavrix-empresa, x-cliente-token',
  'access-control-allow-methods': 'GET, POST, PATCH, DELETE, OPTIONS',
}

const ilegible = new Rechazo('No se entiende la petición')

/** Whether the database could not read a value of the caller's, such as a word where an id belongs, or a key without an end. */
const esValorIlegible = (causa: unknown): boolean => /^(22|54)/.test(String(Object(causa).code))

/**
 * The JSON object that a request holds, without what the database cannot store: refused by it halfway, a name would tell
 * whether the account beside it could be made.
 */
export async function leerCuerpo(peticion: Request): Promise<Readonly<Record<string, unknown>>> {
  try {
    const cuerpo: unknown = JSON.parse(await peticion.text(), (_, valor) =>
      typeof valor === 'string' ? valor.replaceAll('\0', '').toWellFormed() : valor,
    )
    if (typeof cuerpo === 'object' && cuerpo !== null) return cuerpo as Readonly<Record<string, unknown>>
  } catch {
    // No JSON is no object either.
  }
  throw ilegible
}

/**
 * The network address that asks; tries are counted by it. On the hosted service the visitor writes the first one of the
 * usual header himself, and not that of the service's own gate, which this server lets nobody send.
 */
export const direccionDe = ({ headers }: Request): string =>
  headers.get('cf-connecting-ip') ?? headers.get('x-forwarded-for')?.split(',')[0]?.trim() ?? ''

const enCurso = new AsyncLocalStorage<Request>()

/** The address for which the function works at the moment; empty outside a request. */
export function direccionEnCurso(): string {
  const peticion = enCurso.getStore()
  return peticion ? direccionDe(peticion) : ''
}

/**
 * The restaurant of which the page asks; empty where the address names none. The database reads an id in many spellings:
 * each would have a share of its own.
 */
export function casaEnCurso(): string {
  const peticion = enCurso.getStore()
  const nombrada = (peticion && new URL(peticion.url).searchParams.get('company')) ?? ''
  return nombrada.toLowerCase().replace(/[^a-z\d]/g, '')
}

/** Answers the pages of any origin: a text or a whole answer as it is, all else in JSON. What goes wrong comes as `error`. */
export function servir(atender: (peticion: Request) => Promise<object | string>): void {
  Deno.serve(async (peticion) => {
    if (peticion.method === 'OPTIONS') return new Response(null, { status: 204, headers: cabeceras })
    try {
      const respuesta = await enCurso.run(peticion, () => atender(peticion))
      if (respuesta instanceof Response) return respuesta
      return typeof respuesta === 'string'
        ? new Response(respuesta, { headers: cabeceras })
        : Response.json(respuesta, { headers: cabeceras })
    } catch (fallo) {
      const causa = esValorIlegible(fallo) ? ilegible : fallo
      if (causa instanceof Rechazo) {
        const { message: error, codigo: code, estado: status, datos } = causa
        return Response.json({ error, code, ...datos }, { status, headers: cabeceras })
      }
      console.error(causa)
      return Response.json(
        { error: 'No se pudo completar. Intenta de nuevo.' },
        { status: 500, headers: cabeceras },
      )
    }
  })
}
