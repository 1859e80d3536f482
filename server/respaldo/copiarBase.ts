import { createReadStream, createWriteStream } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { createGunzip, createGzip } from 'node:zlib'
import type { BaseDatos, Ejecutor } from '../database/base.ts'
import { ErrorDeRespaldo } from './ErrorDeRespaldo.ts'
import { leerPorTandas } from './leerPorTandas.ts'

/** How many rows each table had, and where each sequence stood. */
export interface ContenidoDeBase {
  readonly filas: Readonly<Record<string, number>>
  readonly secuencias: Readonly<Record<string, number>>
}

/** No JSON holds this character as it is, while some of ours holds line ends. */
const ENTRE_FILAS = '\x1e'
const LETRAS_POR_ESCRITURA = 1_000_000

const archivoDe = (carpeta: string, tabla: string): string => join(carpeta, `${tabla}.json.gz`)

/**
 * Writes all rows, as they are at one moment, into a file for each table, one JSON object after the other. Whoever writes
 * to the database meanwhile is not kept waiting.
 */
export async function copiarBase(base: BaseDatos, carpeta: string): Promise<ContenidoDeBase> {
  await mkdir(carpeta, { mode: 0o700 })
  return base.transaccion(async (tx) => {
    await tx.ejecutar('set transaction isolation level repeatable read, read only')
    const filas: Record<string, number> = {}
    for (const tabla of await leerTablas(tx)) {
      filas[tabla] = 0
      const destino = createWriteStream(archivoDe(carpeta, tabla), { mode: 0o600 })
      await pipeline(
        async function* () {
          const todas = `select to_json(t)::text as fila from ${tabla} t`
          for await (const tanda of leerPorTandas<{ fila: string }>(tx, carpeta, todas)) {
            filas[tabla] = (filas[tabla] ?? 0) + tanda.length
            yield tanda.map(({ fila }) => `${fila}${ENTRE_FILAS}\n`).join('')
          }
        },
        createGzip({ level: 3 }),
        destino,
      )
    }
    const secuencias = await tx.consultar<{ nombre: string; ultimo: number }>(
      `select format('%I.%I', schemaname, sequencename) as nombre, last_value as ultimo from pg_sequences
       where last_value is not null and schemaname not like 'pg\\_%'`,
    )
    return { filas, secuencias: Object.fromEntries(secuencias.map((una) => [una.nombre, una.ultimo])) }
  })
}

/** Fills tables that the same migrations have made. */
export async function llenarBase(
  tx: Ejecutor,
  carpeta: string,
  { filas, secuencias }: ContenidoDeBase,
): Promise<void> {
  const tablas = await leerTablas(tx)
  // Triggers have done their work when these rows were first written.
  await tx.ejecutar(`set local session_replication_role = replica; truncate ${tablas.join(', ')}`)
  for (const [tabla, esperadas] of Object.entries(filas)) {
    const [columnas] = await tx.consultar<{ lista: string }>(
      `select string_agg(quote_ident(attname), ', ') as lista from pg_attribute
       where attrelid = $1::regclass and attnum > 0 and not attisdropped and attgenerated = ''`,
      [tabla],
    )
    let escritas = 0
    for await (const tanda of leerArchivo(archivoDe(carpeta, tabla))) {
      escritas += tanda.length
      await tx.consultar(
        `insert into ${tabla} (${columnas?.lista}) overriding system value
         select ${columnas?.lista} from json_populate_recordset(null::${tabla}, $1::json)`,
        [`[${tanda.join(',')}]`],
      )
    }
    if (escritas !== esperadas)
      throw new ErrorDeRespaldo(`The copy is damaged: ${tabla} has ${escritas} rows of ${esperadas}.`)
  }
  for (const [nombre, ultimo] of Object.entries(secuencias)) {
    await tx.consultar('select setval($1, $2)', [nombre, ultimo])
  }
}

/** All tables but those that a crash may empty: they hold what was for a moment. */
export async function leerTablas(tx: Ejecutor): Promise<string[]> {
  const tablas = await tx.consultar<{ nombre: string }>(
    `select format('%I.%I', n.nspname, c.relname) as nombre from pg_class c join pg_namespace n on n.oid = c.relnamespace
     where c.relkind = 'r' and c.relpersistence = 'p' and n.nspname not like 'pg\\_%' and n.nspname <> 'information_schema'
     order by 1`,
  )
  return tablas.map(({ nombre }) => nombre)
}

async function* leerArchivo(archivo: string): AsyncGenerator<string[]> {
  let resto = ''
  const abierto = createReadStream(archivo)
  const texto = createGunzip()
  abierto.on('error', (causa) => texto.destroy(causa)).pipe(texto)
  for await (const trozo of texto.setEncoding('utf8')) {
    resto += trozo
    if (resto.length < LETRAS_POR_ESCRITURA || !trozo.includes(ENTRE_FILAS)) continue
    const filas = resto.split(ENTRE_FILAS)
    resto = filas.pop() ?? ''
    if (filas.length > 0) yield filas
  }
  const ultimas = resto.split(ENTRE_FILAS).slice(0, -1)
  if (ultimas.length > 0) yield ultimas
}
