import type { BaseDatos, Ejecutor } from '../../server/database/base.ts'
import { ErrorDeBase } from '../../server/database/errores.ts'
import type { Identidad } from '../../server/identidad.ts'
import type { Funcion, Inquilino, Rol, Tabla } from './inquilinos.ts'

/** Attempts of one person on another restaurant. Each tells what it achieved, or null, and is then rolled back. */

export interface Persona {
  readonly nombre: string
  /** Null for somebody who is not signed in. */
  readonly id: string | null
}

export const rolDe = (persona: Persona): Rol => (persona.id ? 'authenticated' : 'anon')

export function identidadDe(persona: Persona, sitio?: string): Identidad {
  const rol = rolDe(persona)
  return {
    rol,
    reclamos: persona.id ? { role: rol, sub: persona.id } : { role: rol },
    cabeceras: sitio ? { 'x-tavrix-empresa': sitio } : {},
    metodo: 'POST',
    ruta: '/',
  }
}

/** The policies look the caller up in these, so the caller's own rows must stay in them. */
const sostienenDerechos = new Set(['branches', 'companies', 'profiles', 'user_branches', 'user_roles'])

const recien = 't.xmin = pg_current_xact_id()::xid'

class Ensayo extends Error {}

type Actuar = <Fila>(sql: string, valores?: readonly unknown[]) => Promise<Fila[]>

export class Ataques {
  readonly #base: BaseDatos
  readonly #victima: Inquilino

  constructor(base: BaseDatos, victima: Inquilino) {
    this.#base = base
    this.#victima = victima
  }

  async borrar(tabla: Tabla, persona: Persona, sitio?: string): Promise<string | null> {
    const propias = this.#victima.posee(tabla.nombre)
    if (!propias || !tabla.borra[rolDe(persona)]) return null
    return this.#ensayar(persona, sitio, async (tx, actuar) => {
      await dejarSolas(tx, tabla, propias)
      const antes = await contar(tx, tabla, propias)
      await actuar(`delete from ${tabla.nombre}`)
      const faltan = antes - (await contar(tx, tabla, propias))
      return faltan > 0 ? `${faltan} rows gone` : null
    })
  }

  async cambiar(tabla: Tabla, persona: Persona, sitio?: string): Promise<string | null> {
    const propias = this.#victima.posee(tabla.nombre)
    const columnas = tabla.cambia[rolDe(persona)]
    const columna = columnas.find((una) => !tabla.clave.includes(una)) ?? columnas[0]
    if (!propias || !columna || tabla.esVista) return null
    return this.#ensayar(persona, sitio, async (tx, actuar) => {
      await dejarSolas(tx, tabla, propias)
      const [muestra] = await tx.consultar<{ valor: string }>(
        `select ${columna}::text as valor from ${tabla.nombre} t where ${propias} order by ${columna} limit 1`,
      )
      const donde = sostienenDerechos.has(tabla.nombre) ? `where ${propias}` : ''
      await actuar(`update ${tabla.nombre} t set ${columna} = $1 ${donde}`, [muestra?.valor])
      const cambiadas = await contar(tx, tabla, `${recien} and ${propias}`)
      return cambiadas > 0 ? `${cambiadas} rows changed` : null
    })
  }

  /** Takes a row out and lets the person try to put it back: nothing but rights can be in the way. */
  async agregar(tabla: Tabla, persona: Persona, sitio?: string): Promise<string | null> {
    const propias = this.#victima.posee(tabla.nombre)
    const columnas = tabla.inserta[rolDe(persona)].join(', ')
    if (!propias || !columnas || tabla.esVista) return null
    return this.#ensayar(persona, sitio, async (tx, actuar) => {
      const [muestra] = await tx.consultar<{ fila: string }>(
        `select to_json(t)::text as fila from ${tabla.nombre} t where ${propias} limit 1`,
      )
      const fila = [muestra?.fila]
      await tx.ejecutar('set local session_replication_role = replica')
      await tx.consultar(
        `delete from ${tabla.nombre} t using json_populate_record(null::${tabla.nombre}, $1::json) f
         where ${tabla.clave.map((columna) => `t.${columna} = f.${columna}`).join(' and ')}`,
        fila,
      )
      await tx.ejecutar('set local session_replication_role = origin')
      await actuar(
        `insert into ${tabla.nombre} (${columnas})
         select ${columnas} from json_populate_record(null::${tabla.nombre}, $1::json)`,
        fila,
      )
      const ajena = [propias, this.#victima.cuelga(tabla.nombre)].filter((una) => una !== null).join(' or ')
      return (await contar(tx, tabla, `${recien} and (${ajena})`)) > 0 ? 'a row went in' : null
    }).catch(rechazo)
  }

  /** Calls a function with ids of the other restaurant. An answer that says anything at all is one too many. */
  async llamar(
    { nombre, argumentos }: Funcion,
    valorDe: (argumento: Funcion['argumentos'][number]) => string,
    persona: Persona,
    sitio?: string,
  ): Promise<string | null> {
    const puestos = argumentos.map((uno, i) => `${uno.nombre} => $${i + 1}::text::${uno.tipo}`).join(', ')
    return this.#ensayar(persona, sitio, async (tx, actuar) => {
      const antes = await escritas(tx)
      const [respuesta] = await actuar<{ todo: unknown[] | null }>(
        `select json_agg(r) as todo from public.${nombre}(${puestos}) r`,
        argumentos.map(valorDe),
      )
      const tocadas = [...(await escritas(tx))].filter(([tabla, filas]) => filas !== antes.get(tabla))
      if (tocadas.length > 0) return `wrote ${tocadas.map(([tabla]) => tabla).join(', ')}`
      return (respuesta?.todo ?? []).every(estaVacio) ? null : `answered ${JSON.stringify(respuesta?.todo)}`
    }).catch(rechazo)
  }

  /** Runs the trial as the server, and what `actuar` is given as the person. */
  async #ensayar(
    persona: Persona,
    sitio: string | undefined,
    trabajo: (tx: Ejecutor, actuar: Actuar) => Promise<string | null>,
  ): Promise<string | null> {
    let resultado: string | null = null
    await this.#base
      .comoPersona(identidadDe(persona, sitio), async (tx) => {
        await tx.ejecutar('set local role none')
        resultado = await trabajo(tx, async (sql, valores) => {
          await tx.ejecutar(`set local role ${rolDe(persona)}`)
          const filas = await tx.consultar<never>(sql, valores)
          await tx.ejecutar('set local role none')
          return filas
        })
        throw new Ensayo()
      })
      .catch((causa) => {
        if (!(causa instanceof Ensayo)) throw causa
      })
    return resultado
  }
}

function rechazo(causa: unknown): null {
  if (causa instanceof ErrorDeBase) return null
  throw causa
}

/**
 * Leaves nothing but the victim's rows in the table, and neither triggers nor references between them and the
 * statement: what then keeps them safe is the policy, not the accident that another row failed first.
 */
async function dejarSolas(tx: Ejecutor, tabla: Tabla, propias: string): Promise<void> {
  await tx.ejecutar('set local session_replication_role = replica')
  if (!sostienenDerechos.has(tabla.nombre)) {
    await tx.ejecutar(`delete from ${tabla.nombre} t where (${propias}) is not true`)
  }
}

async function contar(tx: Ejecutor, tabla: Tabla, condicion: string): Promise<number> {
  const [fila] = await tx.consultar<{ cuantas: number }>(
    `select count(*)::int as cuantas from ${tabla.nombre} t where ${condicion}`,
  )
  return fila?.cuantas ?? 0
}

/** How many rows were written so far in each table; the count goes on from one transaction to the next. */
async function escritas(tx: Ejecutor): Promise<Map<string, number>> {
  const tablas = await tx.consultar<{ tabla: string; filas: number }>(
    `select relid::regclass::text as tabla, (n_tup_ins + n_tup_upd + n_tup_del)::int as filas
     from pg_stat_xact_user_tables where schemaname in ('public', 'privado') and n_tup_ins + n_tup_upd + n_tup_del > 0`,
  )
  return new Map(tablas.map(({ tabla, filas }) => [tabla, filas]))
}

function estaVacio(valor: unknown): boolean {
  return !valor || (typeof valor === 'object' && Object.values(valor).every(estaVacio))
}
