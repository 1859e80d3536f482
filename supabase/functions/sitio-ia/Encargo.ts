import type { ArchivoBorrador, ContenidoIA, EntradasIA, PlanDeEtapas } from '../_comun/BorradorIA.ts'
import type { comoQuienLlama } from '../_comun/backend.ts'
import { type PreguntaIA, preguntarIA } from '../_comun/preguntarIA.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { Rechazo } from '../_comun/servir.ts'

interface Empresa {
  readonly slug: string
  readonly name: string
  readonly branding: {
    readonly primary_color?: string
    readonly secondary_color?: string
    readonly tagline?: string
  } | null
  readonly contact: { readonly city?: string } | null
  readonly country: string
  readonly currency: string
}

/** A draft as whoever asks may see it, and the restaurant for which a site is made of it. */
export interface Encargo {
  /** Has the rights of whoever asks: files of other restaurants cannot be read with it. */
  readonly backend: ReturnType<typeof comoQuienLlama>
  readonly borrador: {
    readonly id: string
    readonly company_id: string
    readonly archivos: readonly ArchivoBorrador[]
    readonly entradas: EntradasIA
    readonly etapas: PlanDeEtapas | null
  }
  readonly empresa: Empresa
  /** What the restaurant's site says now. */
  readonly textos: ContenidoIA
  /** Whether the provider of artificial intelligence has failed at this so often that the owner must get on without it. */
  readonly insiste?: boolean
}

/** Asks the provider. Null where there is none, and where it fails once more: then the house does the work. */
export async function preguntar(
  { borrador, insiste }: Encargo,
  pregunta: Omit<PreguntaIA, 'empresa'> & { readonly esperaMs: number },
): Promise<unknown> {
  const empresa = borrador.company_id
  if (!insiste) return preguntarIA({ ...pregunta, empresa })
  return preguntarIA({ ...pregunta, empresa, esperaMs: pregunta.esperaMs / 2 }).catch((causa) => {
    console.warn('[sitio-ia]', causa)
    return null
  })
}

export async function leerEncargo(backend: Encargo['backend'], id: unknown): Promise<Encargo> {
  const borrador = await respuestaDe<Encargo['borrador'] | null>(
    backend
      .from('sitio_ia_borradores')
      .select('id, company_id, archivos, entradas, etapas')
      .eq('id', String(id))
      .maybeSingle(),
  )
  if (!borrador) throw new Rechazo('Ese borrador ya no existe', { estado: 404 })
  const [empresa, contenido] = await Promise.all([
    respuestaDe<Empresa>(
      backend
        .from('companies')
        .select('slug, name, branding, contact, country, currency')
        .eq('id', borrador.company_id)
        .single(),
    ),
    respuestaDe<{ readonly content: ContenidoIA } | null>(
      backend.from('company_content').select('content').eq('company_id', borrador.company_id).maybeSingle(),
    ),
  ])
  return { backend, borrador, empresa, textos: contenido?.content ?? {} }
}

export interface ArchivoLeido extends ArchivoBorrador {
  readonly datos: Uint8Array
}

/**
 * The files as they are stored; one that is gone is left out, as is one with which they would be more than `maximo` bytes.
 * One after the other: twenty photos as a camera takes them would fill the memory that all restaurants share.
 */
export async function leerArchivos(
  { backend }: Encargo,
  archivos: readonly ArchivoBorrador[],
  maximo = Number.POSITIVE_INFINITY,
): Promise<readonly ArchivoLeido[]> {
  const leidos: ArchivoLeido[] = []
  let caben = maximo
  for (const archivo of archivos) {
    const { data, error } = await backend.storage.from('sitio-ia').download(archivo.ruta)
    if (error) console.warn('[sitio-ia]', archivo.ruta, error.message)
    else if (data.size <= caben) {
      caben -= data.size
      leidos.push({ ...archivo, datos: new Uint8Array(await data.arrayBuffer()) })
    }
  }
  return leidos
}
