import type { BaseDatos } from '../database/base.ts'
import { ErrorDeBase } from '../database/errores.ts'
import type { RolDeBase } from '../identidad.ts'
import { comprobarFiltro } from './filtrado.ts'
import { ErrorDeSuscripcion, type Filtro, leerFiltro } from './filtro.ts'
import type { Persona } from './persona.ts'
import { describirTabla, hacerAudibles, type Tabla, type TablaPublicada, tablasPublicadas } from './tabla.ts'

export type Evento = 'INSERT' | 'UPDATE' | 'DELETE'

/** Whoever a change is told to. */
export interface Oyente {
  readonly persona: Persona
  /** One message for all subscriptions of this listener that it concerns. */
  contar(idsDeSuscripcion: readonly number[], cambio: string): void
  /** Changes were missed; the listener must start over, and loads afresh when it has. */
  reiniciar(motivo: string): void
}

/** What a client asks to hear, in its own words; the answer repeats them. */
export interface Pedido {
  readonly event: Evento | '*'
  /** Without a name, or with `*`: every published one. */
  readonly schema?: string
  readonly table?: string
  readonly filter?: string | null
  readonly select?: readonly string[]
}

export interface Suscripcion {
  readonly id: number
  readonly oyente: Oyente
  readonly tablas: readonly number[]
  readonly evento: Evento | '*'
  readonly filtro: Filtro | null
  /** The columns that the client wants; null for all. */
  readonly columnas: readonly string[] | null
}

export function leerPedidos(valor: unknown): Pedido[] {
  const pedidos: unknown[] = Array.isArray(valor) ? valor : []
  return pedidos.map((pedido) => {
    if (esPedido(pedido)) return pedido
    throw new ErrorDeSuscripcion(`Unable to subscribe to changes with ${JSON.stringify(pedido)}`)
  })
}

function esPedido(valor: unknown): valor is Pedido {
  if (typeof valor !== 'object' || valor === null) return false
  const { event, schema, table, filter, select } = valor as Record<string, unknown>
  return (
    (event === '*' || event === 'INSERT' || event === 'UPDATE' || event === 'DELETE') &&
    [schema, table, filter ?? undefined].every((texto) => texto === undefined || typeof texto === 'string') &&
    (select === undefined || (Array.isArray(select) && select.every((nombre) => typeof nombre === 'string')))
  )
}

let ultimoId = 0

/** Turns requests into subscriptions, or refuses them all: a screen must not believe that it hears a table. */
export async function crearSuscripciones(
  base: BaseDatos,
  oyente: Oyente,
  pedidos: readonly Pedido[],
): Promise<Suscripcion[]> {
  if (pedidos.length === 0) return []
  const publicadas = await tablasPublicadas(base)
  const descritas = new Map<TablaPublicada, Tabla | null>()
  const suscripciones: Suscripcion[] = []
  // The requests are checked one after the other: a stranger's hundred wishes must not take every connection to the
  // database.
  for (const pedido of pedidos) {
    const tablas = publicadas.filter((tabla) => nombra(pedido, tabla))
    if (tablas.length === 0) {
      throw new ErrorDeSuscripcion(
        `RealtimeDisabledForConfiguration: ${pedido.schema}.${pedido.table} is not published by supabase_realtime`,
      )
    }
    const filtro = pedido.filter ? leerFiltro(pedido.filter) : null
    const columnas = pedido.select ?? null
    for (const publicada of tablas) {
      const tabla = descritas.get(publicada) ?? (await describirTabla(base, publicada.oid))
      descritas.set(publicada, tabla)
      if (tabla) await comprobar(base, tabla, oyente.persona.rol, filtro, columnas)
    }
    const oids = tablas.map(({ oid }) => oid)
    suscripciones.push({ id: ++ultimoId, oyente, tablas: oids, evento: pedido.event, filtro, columnas })
  }
  // A table may have been published since the server began.
  await hacerAudibles(base, [...descritas.keys()])
  return suscripciones
}

function nombra(pedido: Pedido, tabla: TablaPublicada): boolean {
  const { schema = '*', table = '*' } = pedido
  return (schema === '*' || schema === tabla.esquema) && (table === '*' || table === tabla.nombre)
}

async function comprobar(
  base: BaseDatos,
  tabla: Tabla,
  rol: RolDeBase,
  filtro: Filtro | null,
  columnas: readonly string[] | null,
): Promise<void> {
  if (tabla.derechos[rol].columnas.length === 0) {
    throw new ErrorDeSuscripcion(`Unauthorized: ${rol} may not read ${tabla.esquema}.${tabla.nombre}`)
  }
  const ajena = [...columnasDe(filtro), ...(columnas ?? [])].find(
    (columna) => !tabla.derechos[rol].columnas.includes(columna),
  )
  if (ajena !== undefined) {
    throw new ErrorDeSuscripcion(`invalid column for ${tabla.esquema}.${tabla.nombre}: ${ajena}`)
  }
  if (!filtro) return
  await comprobarFiltro(base, tabla, filtro).catch((causa: unknown) => {
    throw causa instanceof ErrorDeBase ? new ErrorDeSuscripcion(`invalid filter: ${causa.message}`) : causa
  })
}

export function columnasDe(filtro: Filtro | null): string[] {
  return filtro?.condiciones.map(({ columna }) => columna) ?? []
}
