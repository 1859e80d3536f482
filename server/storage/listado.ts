import type { Ejecutor } from '../database/base.ts'
import { type Cuerpo, enteroEntre } from './cuerpo.ts'
import { peticionInvalida } from './errores.ts'

const columnas = new Set(['name', 'created_at', 'updated_at'])
const sentidos = new Set(['asc', 'desc'])

/** One folder: its subfolders first, then its files, as far as the caller may see them. */
export async function listar(tx: Ejecutor, cubo: string, pedido: Cuerpo): Promise<unknown[]> {
  const carpeta = String(pedido.prefix ?? '').replace(/^\/+|(?<!\/)\/+$/g, '')
  const prefijo = carpeta && `${carpeta}/`
  const orden = (pedido.sortBy ?? {}) as { column?: unknown; order?: unknown }
  const columna = String(orden.column ?? 'name')
  const sentido = String(orden.order ?? 'asc')
  if (!columnas.has(columna) || !sentidos.has(sentido)) throw peticionInvalida('unknown sortBy')

  return tx.consultar(
    `with visibles as (
       select *, substr(name, length($2) + 1) as resto from storage.objects
       where bucket_id = $1 and ($2 = '' or (name collate "C" >= $2 and name collate "C" < $3))
     ), entradas as (
       select distinct split_part(resto, '/', 1) as name, null::uuid as id, null::timestamptz as created_at,
         null::timestamptz as updated_at, null::jsonb as metadata
       from visibles where resto like '%/%'
       union all
       select resto, id, created_at, updated_at, metadata from visibles where resto not like '%/%'
     )
     select *, null as last_accessed_at from entradas where starts_with(lower(name), lower($4))
     order by id is not null, ${columna} ${sentido}, name limit $5 offset $6`,
    [
      cubo,
      prefijo,
      // The character after the slash ends the folder's range of names.
      `${carpeta}0`,
      String(pedido.search ?? ''),
      enteroEntre(pedido.limit ?? 100, 'limit', 1, 10_000),
      enteroEntre(pedido.offset ?? 0, 'offset', 0, Number.MAX_SAFE_INTEGER),
    ],
  )
}
