/*
 * Makes one attempt as a given person and tells what came of it. `preparar` first picks a sample
 * row per table, from which rows and ids are later made up. Writes and calls pass through
 * `#ensayar`: it sets the scene with `tx`, gets back the attempt as a function, and runs that
 * through `actuar` between two counts of written rows. `preguntar` builds on `llamar` and keeps
 * the answer itself, while `leer` skips the counts because it only compares numbers of rows.
 */
import type { BaseDatos, Ejecutor } from '../../../server/database/base.ts'
import { type Actuar, type Fila, poner, responder, sacar } from '../adivinanzas.ts'
import { inventarArgumentos } from '../argumentos.ts'
import { ensayar, escritas, type Persona, rolDe } from '../ataques.ts'
import { type Funcion, Inquilino, type Tabla } from '../inquilinos.ts'
import type { Escritura, Linea } from './Derechos.ts'

export const ESCRIBIO = 'wrote'

/** Lets people write in their own restaurant, and undoes it. Each attempt tells `ESCRIBIO`, or what was answered. */
export class Intentos {
  readonly #base: BaseDatos
  readonly #tablas: readonly Tabla[]
  readonly #empresa: string
  readonly #sucursal: string
  readonly #muestras: ReadonlyMap<string, Fila>

  private constructor(
    base: BaseDatos,
    tablas: readonly Tabla[],
    empresa: string,
    sucursal: string,
    muestras: ReadonlyMap<string, Fila>,
  ) {
    this.#base = base
    this.#tablas = tablas
    this.#empresa = empresa
    this.#sucursal = sucursal
    this.#muestras = muestras
  }

  /** Takes a row of each table to try with, if possible from the branch, where everybody has to work. */
  static async preparar(
    base: BaseDatos,
    tablas: readonly Tabla[],
    empresa: string,
    sucursal: string,
  ): Promise<Intentos> {
    const inquilino = new Inquilino(tablas, empresa)
    const muestras = new Map<string, Fila>()
    for (const { nombre, columnas, clave } of tablas) {
      // Most tables tell their branch by `branch_id`, but a row of `branches` is recognised by its
      // own id.
      const deAqui = ['branch_id', ...(nombre === 'branches' ? ['id'] : [])].filter((una) =>
        columnas.includes(una),
      )
      // In Postgres true sorts above false, so `desc nulls last` puts rows of the branch first,
      // then those of other branches, then those without one. The key after it makes the choice
      // the same on each run.
      const primero = deAqui.map((una) => `${una} = '${sucursal}' desc nulls last, `).join('')
      const [una] = await base.consultar<{ fila: Fila }>(
        `select to_json(t) as fila from ${nombre} t where ${inquilino.posee(nombre) ?? 'true'}
         order by ${primero} ${clave.join(', ')} limit 1`,
      )
      // An empty table gets no sample, and `#id` then gives the company's id instead.
      if (una) muestras.set(nombre, una.fila)
    }
    return new Intentos(base, tablas, empresa, sucursal, muestras)
  }

  escribir(tabla: Tabla, escritura: Escritura, persona: Persona, linea: Linea): Promise<string> {
    // `cambiar status` gives the action and a column; plain `cambiar` leaves the column undefined,
    // and one is chosen below.
    const [accion, columna] = escritura.split(' ')
    return this.#ensayar(persona, linea, async (tx, actuar) => {
      const con = this.#nombrar(linea.con ?? {}, persona)
      const fila: Fila = { ...this.#muestras.get(tabla.nombre), ...con }
      // Keys are compared as text, so one of any type can be passed as a string. A key of two
      // columns gives `a::text = $1 and b::text = $2`.
      const esta = tabla.clave.map((una, i) => `${una}::text = $${i + 1}`).join(' and ')
      const clave = tabla.clave.map((una) => String(fila[una]))
      if (accion === 'agregar') {
        await sacar(tx, tabla, fila)
        const columnas = tabla.inserta[rolDe(persona)]
        // Without a right on any column there is no insert to try, so the attempt does nothing and
        // can't count as written.
        return columnas.length === 0 ? rehusar : () => poner(actuar, tabla, columnas, fila)
      }
      // A row altered by `con` isn't in the table yet, so it is put there before it can be changed
      // or deleted. The replica role keeps ordinary triggers and foreign key checks out of this.
      // It has to go back to origin, or a change would be tried without them too.
      if (linea.con) {
        await sacar(tx, tabla, fila)
        await tx.ejecutar('set local session_replication_role = replica')
        await tx.consultar(
          `insert into ${tabla.nombre} overriding system value
           select * from json_populate_record(null::${tabla.nombre}, $1::json)`,
          [JSON.stringify(fila)],
        )
        await tx.ejecutar('set local session_replication_role = origin')
      }
      if (accion === 'cambiar') {
        const cambiables = tabla.cambia[rolDe(persona)]
        // Prefers a column outside the key: with rights on `id` and `name` and the key `id`, it
        // takes `name`.
        const una = columna ?? cambiables.find((otra) => !tabla.clave.includes(otra)) ?? cambiables[0]
        if (!una) return rehusar
        // Setting a column to itself still updates the row in Postgres, so the right is tested
        // without needing a valid new value.
        return linea.nuevo === undefined
          ? () => actuar(`update ${tabla.nombre} set ${una} = ${una} where ${esta}`, clave)
          : () => actuar(`update ${tabla.nombre} set ${una} = '${linea.nuevo}' where ${esta}`, clave)
      }
      // What refers to the row would hold it back.
      await tx.ejecutar('set local session_replication_role = replica')
      // The replica role still holds during the deletion, so ordinary triggers don't take part in
      // the outcome.
      return () => actuar(`delete from ${tabla.nombre} where ${esta}`, clave)
    })
  }

  /** What a function answers that only reads, or how it refuses. */
  async preguntar(funcion: Funcion, persona: Persona, linea: Linea): Promise<string> {
    // Stays undefined if the call fails, and then the refusal is told. A function that returns
    // null still yields a row, so its answer isn't mistaken for a failure.
    let respuesta: unknown
    const dicho = await this.llamar(funcion, persona, linea, (dada) => {
      respuesta = dada
    })
    return respuesta === undefined ? dicho : JSON.stringify(respuesta)
  }

  llamar(
    { nombre, argumentos }: Funcion,
    persona: Persona,
    linea: Linea,
    alResponder: (respuesta: unknown) => void = () => {},
  ): Promise<string> {
    return this.#ensayar(persona, linea, async (_, actuar) => {
      const con = this.#nombrar(linea.con ?? {}, persona)
      const inventar = inventarArgumentos(this.#tablas, this.#sucursal, (tabla) => this.#id(tabla))
      const valores = argumentos.map((uno) => {
        // Only a missing argument is invented; a null in `con` is passed on as null. Objects
        // become JSON text, because each value is sent as text and then cast to the argument's
        // type.
        const puesto = con[uno.nombre]
        if (puesto === undefined) return inventar(uno)
        return puesto !== null && typeof puesto === 'object' ? JSON.stringify(puesto) : puesto
      })
      const lista = argumentos.map((uno, i) => `${uno.nombre} => $${i + 1}::text::${uno.tipo}`).join(', ')
      return async () =>
        alResponder(await actuar(`select to_json(public.${nombre}(${lista})) as dice`, valores))
    })
  }

  /** How many of the branch's rows the person sees, and how many there are. */
  leer(tabla: Tabla, persona: Persona): Promise<{ ve: number; hay: number }> {
    const { nombre, lee } = tabla
    // One readable column is enough to count with, and without any the person sees 0.
    const [una] = lee[rolDe(persona)]
    const propias = new Inquilino(this.#tablas, this.#empresa).posee(nombre) ?? 'true'
    const sucursal = this.#muestras.get(nombre)?.branch_id
    const deAqui = sucursal ? `branch_id = '${sucursal}'` : 'true'
    return ensayar(this.#base, persona, this.#empresa, async (tx, actuar) => {
      const [todas] = await tx.consultar<{ hay: number }>(
        `select count(*)::int as hay from ${nombre} t where ${deAqui} and ${propias}`,
      )
      // In a condition the other columns would be asked for, which not everybody may.
      const [suyas] = una
        ? await actuar<{ ve: number }>(`select count(${una})::int as ve from ${nombre} t
            ${lee[rolDe(persona)].includes('branch_id') ? `where ${deAqui}` : ''}`)
        : []
      return { ve: suyas?.ve ?? 0, hay: todas?.hay ?? 0 }
    })
  }

  /**
   * Falls back to the company's id for an unknown table or one without a sample, so there is
   * always some id to put in.
   */
  #id(tabla = ''): string {
    const clave = this.#tablas.find(({ nombre }) => nombre === tabla)?.clave[0] ?? 'id'
    return String(this.#muestras.get(tabla)?.[clave] ?? this.#empresa)
  }

  #nombrar<Cosa>(cosa: Cosa, persona: Persona): Cosa {
    // Replacing in the JSON text reaches names at any depth and serves objects and plain SQL
    // alike. `{ user_id: '$yo' }` becomes the person's id, or the company's if he has none. `$1`
    // is left alone, as the pattern wants letters.
    const texto = JSON.stringify(cosa).replace(/\$([a-z_]+)/g, (_, nombre: string) =>
      nombre === 'yo' ? (persona.id ?? this.#empresa) : this.#id(nombre),
    )
    return JSON.parse(texto)
  }

  #ensayar(
    persona: Persona,
    { antes }: Linea,
    preparar: (tx: Ejecutor, actuar: Actuar) => Promise<() => Promise<unknown>>,
  ): Promise<string> {
    return ensayar(this.#base, persona, this.#empresa, async (tx, actuar) => {
      if (antes) {
        await tx.ejecutar(`set local session_replication_role = replica; ${this.#nombrar(antes, persona)};
          set local session_replication_role = origin`)
      }
      const intento = await preparar(tx, actuar)
      // Counted after the preparation, so rows written to set the scene aren't credited to the
      // person.
      const previas = await escritas(tx)
      let escribio = false
      const dicho = await responder(tx, async () => {
        await intento()
        // Reached only if the attempt didn't throw. An update that matches no row throws nothing
        // but leaves the counts equal, so it isn't taken for a write.
        escribio = [...(await escritas(tx))].some(([tabla, filas]) => filas !== previas.get(tabla))
      })
      return escribio ? ESCRIBIO : dicho
    })
  }
}

/** For those who have no right on any column. */
const rehusar = async () => {}
