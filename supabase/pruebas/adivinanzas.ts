import { randomUUID } from 'node:crypto'
import type { Ejecutor } from '../../server/database/base.ts'
import { ErrorDeBase } from '../../server/database/errores.ts'
import type { Tabla } from './inquilinos.ts'

/** Whether a person who only sees how attempts are answered can tell what exists in another restaurant. */

export type Fila = Readonly<Record<string, unknown>>

/** Runs a statement with the person's rights. */
export type Actuar = <Una>(sql: string, valores?: readonly unknown[]) => Promise<Una[]>

const uuid = /[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}/g

/** The same value, naming things that do not exist. */
export const inventar = (valor: string): string => valor.replace(uuid, () => randomUUID())

/** What the person is told of an attempt, which is then undone. */
export async function responder(tx: Ejecutor, intento: () => Promise<unknown>): Promise<string> {
  await tx.ejecutar('savepoint intento')
  const dicho = await intento().then(
    () => 'done',
    (causa) => {
      if (causa instanceof ErrorDeBase) return `${causa.code} ${causa.message.replace(uuid, '*')}`
      throw causa
    },
  )
  await tx.ejecutar('rollback to savepoint intento')
  return dicho
}

export class Adivinanza {
  readonly #tx: Ejecutor
  readonly #actuar: Actuar
  readonly #tabla: Tabla
  readonly #inserta: readonly string[]
  readonly #cambia: readonly string[]
  readonly #pistas: string[] = []

  constructor(tx: Ejecutor, actuar: Actuar, tabla: Tabla, rol: 'anon' | 'authenticated') {
    this.#tx = tx
    this.#actuar = actuar
    this.#tabla = tabla
    this.#inserta = tabla.inserta[rol]
    this.#cambia = tabla.cambia[rol]
  }

  get pistas(): string | null {
    return this.#pistas.join('; ') || null
  }

  /** Adds another row like one of the victim's: while it is there, after it is gone, and with its references to nothing. */
  async copiar(suya: Fila): Promise<void> {
    if (this.#inserta.length === 0) return
    const respuesta = await this.#insertar(suya)
    for (const columna of this.#referencias(this.#inserta).filter((una) => suya[una])) {
      const conNada = await this.#insertar({ ...suya, [columna]: randomUUID() })
      this.#comparar(columna, respuesta, conNada)
    }
    await this.#tx.ejecutar('savepoint copia')
    await sacar(this.#tx, this.#tabla, suya)
    this.#comparar('the row', respuesta, await this.#insertar(suya))
    await this.#tx.ejecutar('rollback to savepoint copia')
  }

  /** Points a row of the person's own at what the victim's row points at. It passes the policies, so only references refuse. */
  async enganchar(mia: Fila, suya: Fila): Promise<void> {
    const { nombre, clave } = this.#tabla
    const donde = clave.map((columna, i) => `${columna}::text = $${i + 2}`).join(' and ')
    for (const columna of this.#referencias(this.#cambia).filter((una) => suya[una])) {
      const cambiar = (valor: unknown) =>
        responder(this.#tx, () =>
          this.#actuar(`update ${nombre} set ${columna} = $1 where ${donde}`, [
            valor,
            ...clave.map((una) => String(mia[una])),
          ]),
        )
      this.#comparar(`${columna} changed`, await cambiar(suya[columna]), await cambiar(randomUUID()))
    }
    await sacar(this.#tx, this.#tabla, mia)
    for (const columna of this.#referencias(this.#inserta).filter((una) => suya[una])) {
      const con = (valor: unknown) => this.#insertar({ ...mia, [columna]: valor })
      this.#comparar(`${columna} added`, await con(suya[columna]), await con(randomUUID()))
    }
  }

  #referencias(columnas: readonly string[]): readonly string[] {
    return this.#tabla.uuids.filter((una) => columnas.includes(una) && !['id', 'company_id'].includes(una))
  }

  #insertar(fila: Fila): Promise<string> {
    // A row's own id is random and long: nobody guesses it.
    const nueva = this.#tabla.uuids.includes('id') ? { ...fila, id: randomUUID() } : fila
    return responder(this.#tx, () => poner(this.#actuar, this.#tabla, this.#inserta, nueva))
  }

  #comparar(que: string, conAlgo: string, conNada: string): void {
    if (conAlgo !== conNada) this.#pistas.push(`${que}: "${conAlgo}", else "${conNada}"`)
  }
}

export async function muestra(tx: Ejecutor, tabla: Tabla, condicion: string): Promise<Fila | undefined> {
  const [una] = await tx.consultar<{ fila: Fila }>(
    `select to_json(t) as fila from ${tabla.nombre} t where ${condicion} limit 1`,
  )
  return una?.fila
}

/** Takes a row out and leaves what refers to it. */
export async function sacar(tx: Ejecutor, tabla: Tabla, fila: Fila): Promise<void> {
  await tx.ejecutar('set local session_replication_role = replica')
  await tx.consultar(
    `delete from ${tabla.nombre} t using json_populate_record(null::${tabla.nombre}, $1::json) f
     where ${tabla.clave.map((columna) => `t.${columna} = f.${columna}`).join(' and ')}`,
    [JSON.stringify(fila)],
  )
  await tx.ejecutar('set local session_replication_role = origin')
}

export async function poner(
  actuar: Actuar,
  tabla: Tabla,
  columnas: readonly string[],
  fila: Fila | undefined,
): Promise<void> {
  await actuar(
    `insert into ${tabla.nombre} (${columnas.join(', ')})
     select ${columnas.join(', ')} from json_populate_record(null::${tabla.nombre}, $1::json)`,
    [JSON.stringify(fila)],
  )
}
