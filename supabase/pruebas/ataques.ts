import type { BaseDatos, Ejecutor } from '../../server/database/base.ts'
import { ErrorDeBase } from '../../server/database/errores.ts'
import type { Identidad } from '../../server/identidad.ts'
import { type Actuar, Adivinanza, inventar, muestra, poner, responder, sacar } from './adivinanzas.ts'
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

class Ensayo extends Error {
  readonly resultado: unknown

  constructor(resultado: unknown) {
    super()
    this.resultado = resultado
  }
}

export class Ataques {
  readonly #base: BaseDatos
  readonly #victima: Inquilino
  /** The restaurant of those attackers who work for one. */
  readonly #atacante: Inquilino

  constructor(base: BaseDatos, victima: Inquilino, atacante: Inquilino) {
    this.#base = base
    this.#victima = victima
    this.#atacante = atacante
  }

  async borrar(tabla: Tabla, persona: Persona, sitio?: string): Promise<string | null> {
    const propias = this.#victima.posee(tabla.nombre)
    if (!propias || !tabla.borra[rolDe(persona)]) return null
    return ensayar(this.#base, persona, sitio, async (tx, actuar) => {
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
    return ensayar(this.#base, persona, sitio, async (tx, actuar) => {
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
    const columnas = tabla.inserta[rolDe(persona)]
    if (!propias || columnas.length === 0 || tabla.esVista) return null
    return ensayar(this.#base, persona, sitio, async (tx, actuar) => {
      const fila = await muestra(tx, tabla, propias)
      if (!fila) return null
      await sacar(tx, tabla, fila)
      await poner(actuar, tabla, columnas, fila)
      const ajena = [propias, this.#victima.cuelga(tabla.nombre)].filter((una) => una !== null).join(' or ')
      return (await contar(tx, tabla, `${recien} and (${ajena})`)) > 0 ? 'a row went in' : null
    }).catch(rechazo)
  }

  /**
   * Writes rows that name something of the victim's, and the same rows naming what does not exist. Whoever gets
   * different answers can try until he knows.
   */
  async adivinar(tabla: Tabla, persona: Persona, sitio?: string): Promise<string | null> {
    const [ajena, propia] = [this.#victima.posee(tabla.nombre), this.#atacante.posee(tabla.nombre)]
    if (!ajena || !propia || tabla.esVista) return null
    return ensayar(this.#base, persona, sitio, async (tx, actuar) => {
      const [suya, mia] = [await muestra(tx, tabla, ajena), await muestra(tx, tabla, propia)]
      if (!suya) return null
      const adivinanza = new Adivinanza(tx, actuar, tabla, rolDe(persona))
      await adivinanza.copiar(suya)
      if (mia) {
        if ('company_id' in suya) await adivinanza.copiar({ ...suya, company_id: mia.company_id })
        await adivinanza.enganchar(mia, suya)
      }
      return adivinanza.pistas
    })
  }

  /**
   * Calls a function with ids of the other restaurant. An answer that says anything at all is one too many, and so is
   * a refusal that ids of nothing do not get.
   */
  async llamar(
    { nombre, argumentos }: Funcion,
    valorDe: (argumento: Funcion['argumentos'][number]) => string,
    persona: Persona,
    sitio?: string,
  ): Promise<string | null> {
    const puestos = argumentos.map((uno, i) => `${uno.nombre} => $${i + 1}::text::${uno.tipo}`).join(', ')
    const valores = argumentos.map(valorDe)
    return ensayar(this.#base, persona, sitio, async (tx, actuar) => {
      const antes = await escritas(tx)
      let logro: string | null = null
      const llamada = (con: readonly string[]) =>
        responder(tx, async () => {
          const [respuesta] = await actuar<{ todo: unknown[] | null }>(
            `select json_agg(r) as todo from public.${nombre}(${puestos}) r`,
            con,
          )
          const tocadas = [...(await escritas(tx))].filter(([tabla, filas]) => filas !== antes.get(tabla))
          if (tocadas.length > 0) logro ??= `wrote ${tocadas.map(([tabla]) => tabla).join(', ')}`
          if (!(respuesta?.todo ?? []).every(estaVacio))
            logro ??= `answered ${JSON.stringify(respuesta?.todo)}`
        })
      const [conAlgo, conNada] = [await llamada(valores), await llamada(valores.map(inventar))]
      return logro ?? (conAlgo === conNada ? null : `said "${conAlgo}", else "${conNada}"`)
    })
  }
}

/** Runs the trial as the server, and what `actuar` is given as the person. Whatever it does is then undone. */
export async function ensayar<Resultado>(
  base: BaseDatos,
  persona: Persona,
  sitio: string | undefined,
  trabajo: (tx: Ejecutor, actuar: Actuar) => Promise<Resultado>,
): Promise<Resultado> {
  try {
    await base.comoPersona(identidadDe(persona, sitio), async (tx) => {
      // On a busy machine a statement that runs out of time would pass for an answer.
      await tx.ejecutar('set local role none; set local statement_timeout = 0')
      const resultado = await trabajo(tx, async (sql, valores) => {
        await tx.ejecutar(`set local role ${rolDe(persona)}`)
        const filas = await tx.consultar<never>(sql, valores)
        await tx.ejecutar('set local role none')
        return filas
      })
      throw new Ensayo(resultado)
    })
  } catch (causa) {
    if (causa instanceof Ensayo) return causa.resultado as Resultado
    throw causa
  }
  throw new Error('A trial was not undone')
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
export async function escritas(tx: Ejecutor): Promise<Map<string, number>> {
  const tablas = await tx.consultar<{ tabla: string; filas: number }>(
    `select relid::regclass::text as tabla, (n_tup_ins + n_tup_upd + n_tup_del)::int as filas
     from pg_stat_xact_user_tables where schemaname in ('public', 'privado') and n_tup_ins + n_tup_upd + n_tup_del > 0`,
  )
  return new Map(tablas.map(({ tabla, filas }) => [tabla, filas]))
}

function estaVacio(valor: unknown): boolean {
  return !valor || (typeof valor === 'object' && Object.values(valor).every(estaVacio))
}
