import type { Ejecutor } from '../database/base.ts'
import type { Recibido } from './almacen.ts'
import { cuboAusente, ErrorDeArchivo } from './errores.ts'

interface Cubo {
  readonly id: string
  readonly file_size_limit: number | null
  readonly allowed_mime_types: readonly string[] | null
}

/** The keys are those that the hosted service keeps, since policies and clients read them. */
interface Metadatos {
  readonly mimetype: string
  readonly cacheControl: string
  readonly size: number
  readonly contentLength: number
  readonly eTag: string
  readonly lastModified: string
}

export const describir = (
  conocido: Pick<Metadatos, 'mimetype' | 'cacheControl'>,
  { tamano, etiqueta }: Recibido,
): Metadatos => ({
  ...conocido,
  size: tamano,
  contentLength: tamano,
  eTag: etiqueta,
  lastModified: new Date().toISOString(),
})

export interface Objeto {
  readonly id: string
  readonly bucket_id: string
  readonly name: string
  readonly version: string
  readonly metadata: Metadatos
  readonly created_at: Date
  readonly updated_at: Date
}

export interface Lugar {
  readonly cubo: string
  readonly nombre: string
}

export const columnasDeObjeto = 'id, bucket_id, name, version, metadata, created_at, updated_at'

export async function leerCubo(tx: Ejecutor, id: string): Promise<Cubo> {
  const [cubo] = await tx.consultar<Cubo>(
    'select id, file_size_limit, allowed_mime_types from storage.buckets where id = $1',
    [id],
  )
  if (!cubo) throw cuboAusente()
  return cubo
}

/**
 * The index of names is in byte order, and only a comparison in that order goes by it. Any other reads all files of all
 * restaurants for each picture.
 */
export const porNombre = 'name collate "C"'

export async function buscarObjeto(tx: Ejecutor, { cubo, nombre }: Lugar): Promise<Objeto | undefined> {
  const [objeto] = await tx.consultar<Objeto>(
    `select ${columnasDeObjeto} from storage.objects where bucket_id = $1 and ${porNombre} = $2`,
    [cubo, nombre],
  )
  return objeto
}

/** A file of a bucket that is open to everybody. */
export async function buscarPublico(tx: Ejecutor, { cubo, nombre }: Lugar): Promise<Objeto | undefined> {
  const [objeto] = await tx.consultar<Objeto>(
    `select ${columnasDeObjeto} from storage.objects where bucket_id = $1 and ${porNombre} = $2
       and exists (select from storage.buckets where id = $1 and public)`,
    [cubo, nombre],
  )
  return objeto
}

interface ObjetoNuevo extends Lugar {
  readonly id: string
  readonly dueno: string | null
  readonly version: string
  readonly metadatos: Partial<Metadatos>
}

export interface Escrito {
  readonly id: string
  /** The version of the file that was replaced; null for a new one. */
  readonly anterior: string | null
}

/**
 * Writes the row of a file. A plain insert asks for nothing back: a caller who may add but not read
 * would be refused otherwise.
 */
export async function escribirObjeto(
  tx: Ejecutor,
  objeto: ObjetoNuevo,
  reemplazar: boolean,
): Promise<Escrito> {
  const insercion = `insert into storage.objects (id, bucket_id, name, owner, owner_id, version, metadata)
    values ($1, $2, $3, $4::uuid, $4::uuid::text, $5, $6)`
  const valores = [
    objeto.id,
    objeto.cubo,
    objeto.nombre,
    objeto.dueno,
    objeto.version,
    JSON.stringify(objeto.metadatos),
  ]
  if (!reemplazar) {
    await tx.consultar(insercion, valores)
    return { id: objeto.id, anterior: null }
  }
  const anterior = await buscarObjeto(tx, objeto)
  const [fila] = await tx.consultar<{ id: string }>(
    `${insercion} on conflict (bucket_id, name) do update
       set owner = excluded.owner, owner_id = excluded.owner_id, version = excluded.version,
           metadata = excluded.metadata, updated_at = now()
     returning id`,
    valores,
  )
  return { id: fila?.id ?? objeto.id, anterior: anterior?.version ?? null }
}

const bytesSinLimitePropio = 50 * 1024 * 1024

export const limiteDe = (cubo: Cubo): number => cubo.file_size_limit ?? bytesSinLimitePropio

export function comprobarTipo(cubo: Cubo, tipo: string): void {
  const limpio = tipo.split(';', 1)[0]?.trim().toLowerCase() ?? ''
  const admitidos = cubo.allowed_mime_types
  const admitido = admitidos?.some((uno) =>
    uno.endsWith('/*') ? limpio.startsWith(uno.slice(0, -1)) : limpio === uno.toLowerCase(),
  )
  if (admitidos?.length && !admitido) {
    throw new ErrorDeArchivo(415, 'invalid_mime_type', `mime type ${limpio} is not supported`)
  }
}
