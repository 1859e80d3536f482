import type { BaseDatos, Ejecutor } from '../../database/base.ts'
import type { Catalogo, Columna, Funcion, Llave, Resultado, Tabla } from './catalogo.ts'

/**
 * Keeps the catalogue at hand. It is read again when the project says so, as it would tell the hosted service
 * (`notify pgrst, 'reload schema'`), and when a name is missing although the schema has changed since.
 */
export class LectorDeCatalogo {
  readonly #base: BaseDatos
  #actual: Promise<{ catalogo: Catalogo; huella: string }> | null = null

  constructor(base: BaseDatos) {
    this.#base = base
    // If listening fails, changes are still found by the names that are missing.
    base.escuchar('pgrst', () => this.olvidar()).catch(() => {})
  }

  olvidar(): void {
    this.#actual = null
  }

  async leer(): Promise<Catalogo> {
    this.#actual ??= this.#base.transaccion(async (tx) => ({
      huella: await leerHuella(tx),
      catalogo: await leerCatalogo(tx),
    }))
    try {
      return (await this.#actual).catalogo
    } catch (causa) {
      this.#actual = null
      throw causa
    }
  }

  /** The catalogue as it is now, or null when the given one still holds. */
  async leerSiCambio(conocido: Catalogo): Promise<Catalogo | null> {
    const actual = await this.#actual
    if (actual?.catalogo === conocido) {
      if ((await leerHuella(this.#base)) === actual.huella) return null
      this.olvidar()
    }
    return this.leer()
  }
}

/** Changes with every table, column, key and function that is made, altered or dropped. */
async function leerHuella(base: Ejecutor): Promise<string> {
  const [fila] = await base.consultar<{ huella: string }>(`
    select concat_ws('/', count(*), max(version)) as huella from (
      select xmin::text::bigint as version from pg_attribute
      union all select xmin::text::bigint from pg_proc
      union all select xmin::text::bigint from pg_constraint) t`)
  return fila?.huella ?? ''
}

async function leerCatalogo(tx: Ejecutor): Promise<Catalogo> {
  const tablas = await leerTablas(tx)
  return {
    tablas,
    llaves: await tx.consultar<Llave>(consultaDeLlaves),
    funciones: await leerFunciones(tx, tablas),
    tipos: await leerTipos(tx),
  }
}

interface FilaDeTabla extends Omit<Tabla, 'columnas'> {
  readonly columnas: readonly Columna[]
}

async function leerTablas(tx: Ejecutor): Promise<Map<string, Tabla>> {
  const filas = await tx.consultar<FilaDeTabla>(`
    select c.relname as nombre,
      json_agg(json_build_object(
        'nombre', a.attname,
        'tipo', ${tipoDe('a.atttypid')},
        'defecto', case
          when a.attidentity <> '' then
            format('nextval(%L::regclass)', pg_get_serial_sequence(c.oid::regclass::text, a.attname))
          when a.attgenerated = '' then pg_get_expr(d.adbin, d.adrelid)
        end
      ) order by a.attnum) as columnas,
      coalesce((
        select ${columnasDe('k.conrelid', 'k.conkey')} from pg_constraint k
        where k.conrelid = c.oid and k.contype = 'p'
      ), '[]') as "clavePrimaria"
    from pg_class c
    join pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
    left join pg_attrdef d on d.adrelid = c.oid and d.adnum = a.attnum
    where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'p', 'v', 'm', 'f')
    group by c.oid`)
  return new Map(filas.map((fila) => [fila.nombre, { ...fila, columnas: porNombre(fila.columnas) }]))
}

const porNombre = (columnas: readonly Columna[]): Map<string, Columna> =>
  new Map(columnas.map((columna) => [columna.nombre, columna]))

/** A key is unique when its columns hold a whole primary or unique key. */
const consultaDeLlaves = `
  select k.conname as nombre, c.relname as tabla, ${columnasDe('k.conrelid', 'k.conkey')} as columnas,
    d.relname as destino, ${columnasDe('k.confrelid', 'k.confkey')} as "columnasDestino",
    exists (
      select from pg_constraint u
      where u.conrelid = k.conrelid and u.contype in ('p', 'u') and u.conkey <@ k.conkey
    ) as unica
  from pg_constraint k
  join pg_class c on c.oid = k.conrelid
  join pg_class d on d.oid = k.confrelid
  where k.contype = 'f' and k.conparentid = 0
    and c.relnamespace = 'public'::regnamespace and d.relnamespace = 'public'::regnamespace
  order by k.oid`

interface FilaDeFuncion {
  readonly nombre: string
  readonly modos: readonly string[] | null
  readonly nombres: readonly string[] | null
  readonly tipos: readonly string[]
  readonly opcionales: number
  readonly conjunto: boolean
  readonly tipo: string
  /** Table whose rows it returns, if the interface exposes it. */
  readonly tabla: string | null
  /** Columns of any other row type that it returns. */
  readonly columnas: readonly Columna[] | null
}

async function leerFunciones(
  tx: Ejecutor,
  tablas: ReadonlyMap<string, Tabla>,
): Promise<Map<string, Funcion[]>> {
  const filas = await tx.consultar<FilaDeFuncion>(`
    select p.proname as nombre, to_json(p.proargmodes::text[]) as modos, to_json(p.proargnames) as nombres,
      to_json(array(
        select ${tipoDe('a.tipo')}
        from unnest(coalesce(p.proallargtypes, p.proargtypes::oid[])) with ordinality a (tipo, lugar)
        order by a.lugar
      )) as tipos,
      p.pronargdefaults::int as opcionales, p.proretset as conjunto, ${tipoDe('t.oid')} as tipo,
      case when c.relkind <> 'c' and c.relnamespace = 'public'::regnamespace then c.relname end as tabla,
      (
        select json_agg(json_build_object('nombre', a.attname, 'tipo', ${tipoDe('a.atttypid')}) order by a.attnum)
        from pg_attribute a where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
      ) as columnas
    from pg_proc p
    join pg_type t on t.oid = p.prorettype
    left join pg_class c on c.oid = t.typrelid
    where p.pronamespace = 'public'::regnamespace and p.prokind = 'f'
      and t.typname not in ('trigger', 'event_trigger')
    order by p.oid`)
  return Map.groupBy(
    filas.map((fila) => funcionDe(fila, tablas)),
    (funcion) => funcion.nombre,
  )
}

function funcionDe(fila: FilaDeFuncion, tablas: ReadonlyMap<string, Tabla>): Funcion {
  const todos = fila.tipos.map((tipo, lugar) => ({
    tipo,
    nombre: fila.nombres?.[lugar] ?? '',
    modo: fila.modos?.[lugar] ?? 'i',
  }))
  const entradas = todos.filter(({ modo }) => modo === 'i' || modo === 'b' || modo === 'v')
  const salidas = todos.filter(({ modo }) => modo === 'o' || modo === 'b' || modo === 't')
  return {
    nombre: fila.nombre,
    argumentos: entradas.map(({ nombre, tipo, modo }, lugar) => ({
      nombre,
      tipo,
      opcional: modo === 'v' || lugar >= entradas.length - fila.opcionales,
      variadico: modo === 'v',
    })),
    devuelve: resultadoDe(fila, salidas, tablas),
  }
}

function resultadoDe(
  fila: FilaDeFuncion,
  salidas: readonly { nombre: string; tipo: string }[],
  tablas: ReadonlyMap<string, Tabla>,
): Resultado {
  const { conjunto, nombre } = fila
  const deFilas = (tabla: Tabla): Resultado => ({ tipo: 'filas', conjunto, tabla })
  const suelta = (columnas: readonly Columna[]): Tabla => ({
    nombre,
    columnas: porNombre(columnas),
    clavePrimaria: [],
  })
  const tabla = fila.tabla === null ? undefined : tablas.get(fila.tabla)
  if (tabla) return deFilas(tabla)
  if (salidas.length > 0) return deFilas(suelta(salidas.map((salida) => ({ ...salida, defecto: null }))))
  if (fila.columnas) return deFilas(suelta(fila.columnas))
  const valor: Columna = { nombre: 'valor', tipo: fila.tipo, defecto: null }
  return { tipo: fila.tipo === 'void' ? 'nada' : 'valor', conjunto, tabla: suelta([valor]) }
}

/** Names that the grammar of SQL knows and the list of types does not. */
const apodos: Readonly<Record<string, string>> = {
  int: 'integer',
  float: 'double precision',
  decimal: 'numeric',
  dec: 'numeric',
}

async function leerTipos(tx: Ejecutor): Promise<Map<string, string>> {
  const filas = await tx.consultar<{ corto: string; largo: string }>(`
    select typname as corto, format_type(oid, -1) as largo from pg_type
    where typtype in ('b', 'd', 'e', 'r') and pg_type_is_visible(oid)`)
  return new Map([
    ...filas.flatMap(({ corto, largo }): [string, string][] => [
      [corto, largo],
      [largo, largo],
    ]),
    ...Object.entries(apodos),
  ])
}

/** The column names behind a list of column numbers, in its order. */
function columnasDe(tabla: string, numeros: string): string {
  return `(select json_agg(a.attname order by n.lugar)
    from unnest(${numeros}) with ordinality n (numero, lugar)
    join pg_attribute a on a.attrelid = ${tabla} and a.attnum = n.numero)`
}

function tipoDe(oid: string): string {
  return `(select format_type(case when y.typtype = 'd' then y.typbasetype else y.oid end, -1)
    from pg_type y where y.oid = ${oid})`
}
