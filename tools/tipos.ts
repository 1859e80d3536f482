/*
 * Derives the client's typed schema from the catalog of a borrowed database, after bringing the
 * migration up to date with the schemas or, with --check, demanding that it is. The schemas are
 * read first; then the database is compared with them, read by three queries and handed back, and
 * only after that are faults reported. `componer` turns the rows into the text of a TypeScript
 * file, which is compared with the one on disk. A difference is written, or with --check ends the
 * process with code 1.
 */
import { readFile, writeFile } from 'node:fs/promises'
import { resolve } from 'node:path'
import { leerAjustes } from '../server/ajustes.ts'
import { BaseDatos } from '../server/database/base.ts'
import { prestarBase } from '../server/pruebas/bases/base.ts'
import { clavesDeRespuesta } from './clavesDeRespuesta.ts'
import { diferenciasEnBase, faltasEnFunciones } from './migracion/comprobar.ts'
import type { Objetos } from './migracion/objetos.ts'
import { exigirMigracion, FaltaEnEsquemas, renovarMigracion } from './migracion/renovar.ts'

// Writes what follows from `supabase/schemas`: the next migration, by the name that is given, and from all migrations the
// client's typed schema. With --check it only tells what is stale.

const destino = resolve('web/core/backend/esquema.ts')
const soloMira = process.argv.includes('--check')

/**
 * One row of `leerColumnas`. The field names have to match the aliases in its query, since the
 * rows are used as they come.
 */
interface Columna {
  readonly tabla: string
  readonly nombre: string
  /**
   * Without length or precision: `numeric(10,2)` arrives as `numeric`, which is the form that
   * `tipoTs` compares.
   */
  readonly tipo: string
  readonly nula: boolean
  /**
   * True when an insert may leave the column out because the database fills it in.
   */
  readonly conDefecto: boolean
  /** Whether whoever is signed in may write it at all; row policies decide about the rest. */
  readonly seAgrega: boolean
  readonly seCambia: boolean
  /** The texts that a check constraint allows, when it lists them. */
  readonly valores: readonly string[] | null
}

interface Relacion {
  readonly tabla: string
  /**
   * The name of the foreign key constraint.
   */
  readonly llave: string
  readonly columnas: readonly string[]
  /**
   * True when the same columns, in whatever order, are also a primary key or a unique constraint.
   * The client's types then call the relation one to one.
   */
  readonly unica: boolean
  readonly destino: string
  readonly columnasDestino: readonly string[]
}

interface Funcion {
  readonly nombre: string
  /**
   * In the order of the call; those with a default are optional.
   */
  readonly argumentos: readonly { nombre: string; tipo: string; opcional: boolean }[]
  readonly resultado: string
  /** What `returns table` names; nobody says there which of them may be null. */
  readonly columnas: readonly { nombre: string; tipo: string }[] | null
  /** Of the objects that it answers with, as far as its text tells: one list for each way out. */
  readonly claves: readonly (readonly string[])[] | undefined
  /**
   * Whether it returns a set of rows, which makes the result an array.
   */
  readonly conjunto: boolean
  /**
   * The relation in `public` whose row type the function returns, or null for any other result.
   */
  readonly tablaResultado: string | null
}

/**
 * Has to come before the database is borrowed, because it may write a migration that the database
 * must already contain.
 */
const esquemas = leerEsquemas()
const prestada = await prestarBase(leerAjustes(process.env).carpetaSupabase)
const base = await BaseDatos.abrir(prestada.destino)
const faltas = [...(await diferenciasEnBase(base, esquemas)), ...(await faltasEnFunciones(base))]
const texto = componer(await leerColumnas(base), await leerRelaciones(base), await leerFunciones(base))
// All queries have been awaited by now, so the connection can be closed and the database given
// back.
await base.cerrar()
await prestada.devolver()
// Reported only now, because `fallar` ends the process at once and the database would not be
// handed back.
if (faltas.length > 0) fallar(faltas.join('\n'))

/**
 * A file that can't be read counts as empty, so the first run writes it.
 */
const cambia = (await readFile(destino, 'utf8').catch(() => '')) !== texto
if (cambia && soloMira) fallar('The typed schema is older than the migrations: npm run migracion')
// Only written when it changes: each write reloads the page of whoever is developing.
if (cambia) await writeFile(destino, texto)

/**
 * Without --check the first argument is the name for the new migration. A `FaltaEnEsquemas` is
 * shown by its message alone; other errors are thrown on with their stack.
 */
function leerEsquemas(): Objetos {
  try {
    return soloMira ? exigirMigracion() : renovarMigracion(process.argv[2])
  } catch (causa) {
    if (causa instanceof FaltaEnEsquemas) fallar(causa.message)
    throw causa
  }
}

/**
 * The return type `never` lets the compiler know that nothing after a call runs, so `leerEsquemas`
 * needs no value on that path.
 */
function fallar(porque: string): never {
  console.error(porque)
  process.exit(1)
}

/**
 * Here `c` is the column as the table or view shows it and `o` the one it stems from. For a table
 * they are the same; for a view `o` is found by its name among the relations that the view depends
 * on, and falls back to the view's own column. Nullability, defaults and checks are read from `o`,
 * privileges from `c`. Allowed texts are taken only from a check on this one text column that is a
 * plain list: `estado in ('a', 'b')` gives a and b, while any other form gives null.
 */
function leerColumnas(base: BaseDatos): Promise<Columna[]> {
  return base.consultar<Columna>(`
    select t.relname as tabla, c.attname as nombre,
      format_type(c.atttypid, null) as tipo,
      not o.attnotnull as nula,
      o.atthasdef or o.attidentity <> ''
        -- Triggers take the restaurant from the branch or the parent row.
        or (c.attname = 'company_id'
          and exists (select from pg_trigger d where d.tgrelid = t.oid and not d.tgisinternal and d.tgtype & 7 = 7))
        as "conDefecto",
      has_column_privilege('authenticated', t.oid, c.attnum, 'insert') and not generada as "seAgrega",
      has_column_privilege('authenticated', t.oid, c.attnum, 'update') and not generada as "seCambia",
      (select array_agg(valor[1] order by orden)
       from pg_constraint r, regexp_matches(pg_get_constraintdef(r.oid), '''([^'']*)''::text', 'g') with ordinality v(valor, orden)
       where r.conrelid = o.attrelid and r.contype = 'c' and r.conkey = array[o.attnum]
         and c.atttypid = 'text'::regtype
         and pg_get_constraintdef(r.oid) ~ ('^CHECK \\(\\(' || c.attname || ' = ANY \\(ARRAY\\[[^\\]]*\\]\\)\\)\\)$')) as valores
    from pg_class t
    join pg_attribute c on c.attrelid = t.oid and c.attnum > 0 and not c.attisdropped
    cross join lateral (select c.attgenerated <> '' or c.attidentity = 'a' as generada) g
    -- A view says nothing of its columns: what holds for them stands in the table behind it.
    join pg_attribute o on o.attname = c.attname and o.attrelid = coalesce((
      select d.refobjid from pg_rewrite v
      join pg_depend d on d.objid = v.oid and d.refclassid = 'pg_class'::regclass and d.refobjid <> t.oid
      join pg_attribute a on a.attrelid = d.refobjid and a.attnum = d.refobjsubid and a.attname = c.attname
      where v.ev_class = t.oid limit 1), t.oid)
    where t.relnamespace = 'public'::regnamespace and t.relkind in ('r', 'v', 'p')
    order by t.relname, c.attname`)
}

/**
 * Numbering the key's columns keeps both lists in the same order, so that the first of `columnas`
 * belongs to the first of `columnasDestino`. For `unica` each key has to contain the other: a
 * foreign key on (a, b) matches a unique (b, a), but not a unique (a). Keys that lead out of
 * `public` are left out.
 */
function leerRelaciones(base: BaseDatos): Promise<Relacion[]> {
  return base.consultar<Relacion>(`
    select o.relname as tabla, r.conname as llave, d.relname as destino,
      (select array_agg(a.attname::text order by k.n) from unnest(r.conkey) with ordinality k(num, n)
       join pg_attribute a on a.attrelid = r.conrelid and a.attnum = k.num) as columnas,
      (select array_agg(a.attname::text order by k.n) from unnest(r.confkey) with ordinality k(num, n)
       join pg_attribute a on a.attrelid = r.confrelid and a.attnum = k.num) as "columnasDestino",
      exists (select from pg_constraint u where u.conrelid = r.conrelid and u.contype in ('p', 'u')
        and u.conkey <@ r.conkey and u.conkey @> r.conkey) as unica
    from pg_constraint r
    join pg_class o on o.oid = r.conrelid
    join pg_class d on d.oid = r.confrelid
    where r.contype = 'f' and o.relnamespace = 'public'::regnamespace and d.relnamespace = 'public'::regnamespace
    order by o.relname, r.conname`)
}

/**
 * Takes two queries: one for the source texts in `public` and `privado`, from which
 * `clavesDeRespuesta` works out the keys of the answers, and one for the signatures, in `public`
 * alone.
 */
async function leerFunciones(base: BaseDatos): Promise<Funcion[]> {
  const textos = await base.consultar<{ nombre: string; texto: string }>(`
    select pronamespace::regnamespace || '.' || proname as nombre, prosrc as texto
    from pg_proc where pronamespace in ('public'::regnamespace, 'privado'::regnamespace)`)
  const fuentes = new Map(textos.map(({ nombre, texto }) => [nombre, texto]))
  // PostgreSQL demands that arguments with defaults come last, so with 5 arguments and 2 defaults
  // the fourth and fifth are optional. Procedures and trigger functions are left out. A function
  // without `returns table` gets null for `columnas`, but one without arguments gets an empty
  // list.
  const funciones = await base.consultar<Omit<Funcion, 'claves'>>(`
    select f.proname as nombre, f.proretset as conjunto, format_type(f.prorettype, null) as resultado,
      (select relname from pg_class where reltype = f.prorettype and relnamespace = 'public'::regnamespace)
        as "tablaResultado",
      (select json_agg(json_build_object('nombre', nombre, 'tipo', format_type(tipo, null)) order by n)
        from unnest(f.proallargtypes, f.proargmodes, f.proargnames) with ordinality a(tipo, modo, nombre, n)
        where modo = 't') as columnas,
      coalesce((select json_agg(json_build_object(
          'nombre', f.proargnames[n], 'tipo', format_type(tipo, null),
          'opcional', n > f.pronargs - f.pronargdefaults) order by n)
        from unnest(f.proargtypes::oid[]) with ordinality a(tipo, n)), '[]'::json) as argumentos
    from pg_proc f
    where f.pronamespace = 'public'::regnamespace and f.prokind = 'f' and f.prorettype <> 'trigger'::regtype
    order by f.proname`)
  return funciones.map((funcion) => ({
    ...funcion,
    claves: clavesDeRespuesta(fuentes, `public.${funcion.nombre}`),
  }))
}

/**
 * Builds the file line by line. The queries sort their rows and the grouping keeps that order, so
 * an unchanged database gives the same text again; otherwise the comparison with the file on disk
 * would report changes that are none. Views stand among the tables here, and `Views` stays empty.
 */
function componer(
  columnas: readonly Columna[],
  relaciones: readonly Relacion[],
  funciones: readonly Funcion[],
): string {
  const tablas = Map.groupBy(columnas, (columna) => columna.tabla)
  const lineas = [
    '// Written by `npm run tipos` from the migrations; changes by hand are lost.',
    '',
    'export type Json = string | number | boolean | null | { [clave: string]: Json | undefined } | Json[]',
    '',
    'export type Database = {',
    '  public: {',
    '    Tables: {',
  ]
  for (const [tabla, suyas] of tablas) {
    lineas.push(`      ${tabla}: {`)
    lineas.push('        Row: {', ...suyas.map((c) => `          ${c.nombre}: ${tipoDe(c)}`), '        }')
    // A column may be left out of an insert when it can be null or the database fills it in; in an
    // update each one may be left out.
    lineas.push(
      '        Insert: {',
      ...suyas.map((c) => escritura(c, c.seAgrega, c.nula || c.conDefecto)),
      '        }',
    )
    lineas.push('        Update: {', ...suyas.map((c) => escritura(c, c.seCambia, true)), '        }')
    const propias = relaciones.filter((relacion) => relacion.tabla === tabla)
    // Without relations the list opens and closes on this line; otherwise the closing bracket
    // follows after the loop.
    lineas.push(propias.length === 0 ? '        Relationships: []' : '        Relationships: [')
    for (const relacion of propias) {
      lineas.push(
        '          {',
        `            foreignKeyName: '${relacion.llave}'`,
        `            columns: [${lista(relacion.columnas)}]`,
        `            isOneToOne: ${relacion.unica}`,
        `            referencedRelation: '${relacion.destino}'`,
        `            referencedColumns: [${lista(relacion.columnasDestino)}]`,
        '          },',
      )
    }
    if (propias.length > 0) lineas.push('        ]')
    lineas.push('      }')
  }
  lineas.push('    }', '    Views: { [_ in never]: never }', '    Functions: {')
  for (const funcion of funciones) {
    // An optional argument accepts null as well: a date `desde` and an optional integer `limite`
    // become `desde: string; limite?: number | null`.
    const argumentos = funcion.argumentos.map(
      (a) => `${a.nombre}${a.opcional ? '?' : ''}: ${tipoTs(a.tipo)}${a.opcional ? ' | null' : ''}`,
    )
    lineas.push(
      `      ${funcion.nombre}: {`,
      `        Args: ${argumentos.length === 0 ? 'Record<PropertyKey, never>' : `{ ${argumentos.join('; ')} }`}`,
      `        Returns: ${resultadoDe(funcion)}`,
      ...(funcion.conjunto && funcion.tablaResultado
        ? [
            // By this the client's library knows what can be read along with the rows.
            `        SetofOptions: { from: '*'; to: '${funcion.tablaResultado}'; isOneToOne: false; isSetofReturn: true }`,
          ]
        : []),
      '      }',
    )
  }
  lineas.push(
    '    }',
    '    Enums: { [_ in never]: never }',
    '    CompositeTypes: { [_ in never]: never }',
    '  }',
    '}',
    '',
  )
  // The empty string at the end of the list gives the file its final line break.
  return lineas.join('\n')
}

/**
 * A column that may not be written stays in the type as `never`, so that the compiler rejects a
 * value for it.
 */
function escritura(columna: Columna, permitida: boolean, opcional: boolean): string {
  if (!permitida) return `          ${columna.nombre}?: never`
  return `          ${columna.nombre}${opcional ? '?' : ''}: ${tipoDe(columna)}`
}

/**
 * Listed texts become a union: a nullable column that allows a and b gives `'a' | 'b' | null`.
 * Without a list the database type decides.
 */
function tipoDe(columna: Columna): string {
  const tipo = columna.valores
    ? columna.valores.map((valor) => `'${valor}'`).join(' | ')
    : tipoTs(columna.tipo)
  return columna.nula ? `${tipo} | null` : tipo
}

/**
 * The most exact description wins: the row of a known table, then the columns of `returns table`,
 * then the keys found in a JSON answer, and last the bare type. The columns of the second case all
 * accept null, because the database doesn't tell which of them can be.
 */
function resultadoDe(funcion: Funcion): string {
  const tipo = funcion.tablaResultado
    ? `Database['public']['Tables']['${funcion.tablaResultado}']['Row']`
    : funcion.columnas
      ? `{ ${funcion.columnas.map(({ nombre, tipo }) => `${nombre}: ${tipoTs(tipo)} | null`).join('; ')} }`
      : tipoTs(funcion.resultado) === 'Json' && funcion.claves
        ? objetoCon(funcion.claves)
        : tipoTs(funcion.resultado)
  return funcion.conjunto ? `${tipo}[]` : tipo
}

/**
 * A key that is missing from some way out may be undefined: the answers [id, total] and [id] give
 * `{ id: Json; total: Json | undefined } | null`.
 */
function objetoCon(respuestas: readonly (readonly string[])[]): string {
  const claves = [...new Set(respuestas.flat())].map((clave) => {
    const siempre = respuestas.every((una) => una.includes(clave))
    return `${clave}: Json${siempre ? '' : ' | undefined'}`
  })
  return `{ ${claves.join('; ')} } | null`
}

function tipoTs(tipo: string): string {
  // Strips the brackets, translates the element and puts them back: `integer[]` becomes
  // `number[]`.
  if (tipo.endsWith('[]')) return `${tipoTs(tipo.slice(0, -2))}[]`
  switch (tipo) {
    case 'smallint':
    case 'integer':
    case 'bigint':
    case 'numeric':
    case 'real':
    case 'double precision':
      return 'number'
    case 'boolean':
      return 'boolean'
    case 'json':
    case 'jsonb':
    case 'record':
      return 'Json'
    case 'void':
      return 'undefined'
    // Texts, dates, uuids and every type not named above are typed as strings.
    default:
      return 'string'
  }
}

/**
 * Quotes the names for an array literal: id and company_id become `'id', 'company_id'`.
 */
function lista(nombres: readonly string[]): string {
  return nombres.map((nombre) => `'${nombre}'`).join(', ')
}
