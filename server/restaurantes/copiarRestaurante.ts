import { createWriteStream } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import type { BaseDatos, Ejecutor } from '../database/base.ts'
import { copiarArchivo } from '../respaldo/copiarArchivos.ts'
import { leerPorTandas } from '../respaldo/leerPorTandas.ts'
import { comprobarNombre } from '../storage/nombres.ts'
import { leerPertenencias } from './leerPertenencias.ts'

/** Nothing that its owner could read, and much that would open something for whoever finds the copy. */
const LLAVES =
  /^(company_integration_secrets|verificaciones_telefono|club_codigos|pantallas_cocina|device_tokens)$/

/**
 * Copies what a restaurant has here for its owner to keep: a table of each kind of record, which every spreadsheet opens,
 * and its photos and receipts.
 */
export async function copiarRestaurante(
  base: BaseDatos,
  carpetaDatos: string,
  empresa: string,
  destino: string,
): Promise<void> {
  await mkdir(destino, { recursive: true, mode: 0o700 })
  await base.transaccion(async (tx) => {
    await tx.ejecutar('set transaction isolation level repeatable read, read only')
    const { suyas } = await leerPertenencias(tx)
    const publicas = await leerPublicas(tx)
    for (const { tabla, condicion } of suyas) {
      const nombre = tabla.split('.')[1] ?? ''
      if (!publicas.has(nombre) || LLAVES.test(nombre)) continue
      const columnas = await leerColumnas(tx, tabla)
      const consulta = `select array[${columnas.map((una) => `t.${una}::text`).join(', ')}] as celdas
        from ${tabla} t where ${condicion}`
      const tandas = leerPorTandas<{ celdas: (string | null)[] }>(tx, destino, consulta, [empresa])
      const primera = await tandas.next()
      if (primera.done) continue
      await pipeline(
        async function* () {
          // By the first sign spreadsheets know how the letters are written.
          yield `\ufeff${enLinea(columnas)}`
          yield primera.value.map(({ celdas }) => enLinea(celdas)).join('')
          for await (const tanda of tandas) yield tanda.map(({ celdas }) => enLinea(celdas)).join('')
        },
        createWriteStream(join(destino, `${nombre}.csv`), { mode: 0o600 }),
      )
    }
    const archivos = await tx.consultar<{ lugar: string; version: string }>(
      `select bucket_id || substr(name, length($1) + 1) as lugar, version from storage.objects where name like $1 || '/%'`,
      [empresa],
    )
    for (const { lugar, version } of archivos) {
      comprobarNombre(lugar)
      const archivo = join(destino, 'archivos', lugar)
      await mkdir(dirname(archivo), { recursive: true })
      await copiarArchivo(join(carpetaDatos, 'archivos/objetos', version), archivo)
    }
  })
}

/** What the schema `public` offers by its own tables or as views of others; all else only serves the program. */
async function leerPublicas(tx: Ejecutor): Promise<ReadonlySet<string>> {
  const publicas = await tx.consultar<{ nombre: string }>(
    `select quote_ident(relname) as nombre from pg_class
     where relnamespace = 'public'::regnamespace and relkind in ('r', 'v')`,
  )
  return new Set(publicas.map(({ nombre }) => nombre))
}

/** Those columns of a table that its staff may read; of some tables they read nothing directly, and all is theirs. */
async function leerColumnas(tx: Ejecutor, tabla: string): Promise<readonly string[]> {
  const columnas = await tx.consultar<{ nombre: string }>(
    `select quote_ident(attname) as nombre from pg_attribute
     where attrelid = $1::regclass and attnum > 0 and not attisdropped and (
       has_column_privilege('authenticated', attrelid, attnum, 'select')
       or not has_any_column_privilege('authenticated', attrelid, 'select'))
     order by attnum`,
    [tabla],
  )
  return columnas.map(({ nombre }) => nombre)
}

const enLinea = (celdas: readonly (string | null)[]): string => `${celdas.map(enCelda).join(',')}\r\n`

function enCelda(texto: string | null): string {
  if (texto === null) return ''
  // What a customer typed would be worked out as a formula; numbers and phones stay as they are.
  const inerte = /^[=@\t\r]|^[+-](?![\d\s().-]*$)/.test(texto) ? `'${texto}` : texto
  return /[",\r\n]/.test(inerte) ? `"${inerte.replaceAll('"', '""')}"` : inerte
}
