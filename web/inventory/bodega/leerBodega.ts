/*
 * Reads the warehouse with its ingredients, suppliers, stock, purchases, transfers and movements
 * into one object. Seven queries run at once, and throwOnError turns a failed one into a rejection
 * that fails the whole read. The names of the people behind the movements take a further read
 * afterwards, since their ids are known only then.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { conFirma, leerNombres } from '@/core/sucursal/leerNombres.ts'
import type { BodegaLeida } from '@/inventory/bodega/BodegaLeida.ts'

/**
 * Limits the purchases and the transfers, not the items nested in each.
 */
const LOS_ULTIMOS = 50
const ULTIMOS_MOVIMIENTOS = 200

/** All of it or an error: a list that could not be read would pass for an empty warehouse. */
export async function leerBodega(): Promise<BodegaLeida> {
  // One signal for all seven queries, so they share a single limit.
  const limite = limiteDeEspera()
  // The names must keep the order of the queries, as results are matched by position. Purchases,
  // transfers and movements are sorted newest first, so their limits cut off the oldest.
  const [bodegas, insumos, proveedores, existencias, compras, traspasos, movimientos] = await Promise.all([
    clienteBackend
      .from('bodegas')
      .select('id')
      .eq('activa', true)
      .order('created_at')
      .limit(1)
      .abortSignal(limite)
      .throwOnError(),
    clienteBackend
      .from('ingredients')
      .select('id, name, unit, cost_per_unit')
      .order('name')
      .order('id')
      .abortSignal(limite)
      .throwOnError(),
    clienteBackend
      .from('suppliers')
      .select('id, name')
      .order('name')
      .order('id')
      .abortSignal(limite)
      .throwOnError(),
    clienteBackend
      .from('bodega_stock')
      .select('ingredient_id, cantidad, costo_promedio, minimo')
      .abortSignal(limite)
      .throwOnError(),
    clienteBackend
      .from('bodega_compras')
      .select(
        `id, folio, fecha, factura, notas, total, supplier:suppliers(name),
         items:bodega_compra_items(id, cantidad, costo_unitario, ingredient:ingredients(name, unit))`,
      )
      .order('created_at', { ascending: false })
      .order('id', { referencedTable: 'items' })
      .limit(LOS_ULTIMOS)
      .abortSignal(limite)
      .throwOnError(),
    clienteBackend
      .from('traspasos')
      .select(
        `id, folio, estado, notas_recepcion, enviado_at, branch:branches(name),
         items:traspaso_items(id, cantidad_enviada, cantidad_recibida, costo_unitario,
           ingredient:ingredients(name, unit))`,
      )
      .order('enviado_at', { ascending: false })
      .order('id', { referencedTable: 'items' })
      .limit(LOS_ULTIMOS)
      .abortSignal(limite)
      .throwOnError(),
    clienteBackend
      .from('bodega_movimientos')
      .select(
        `id, ingredient_id, tipo, cantidad, existencia_despues, notas, quien, created_at,
         ingredient:ingredients(name, unit)`,
      )
      .order('created_at', { ascending: false })
      .order('id')
      .limit(ULTIMOS_MOVIMIENTOS)
      .abortSignal(limite)
      .throwOnError(),
  ])
  // A movement without a quien adds an empty array, which flatMap drops, so no null is looked up.
  const nombres = await leerNombres(movimientos.data.flatMap(({ quien }) => quien ?? []))
  // The id is that of the active warehouse created first, or null when none is active.
  return {
    id: bodegas.data[0]?.id ?? null,
    insumos: insumos.data,
    proveedores: proveedores.data,
    existencias: existencias.data,
    compras: compras.data,
    traspasos: traspasos.data,
    movimientos: movimientos.data.map((movimiento) => ({
      ...movimiento,
      notas: conFirma(movimiento.notas, nombres.get(movimiento.quien ?? '')),
    })),
  }
}
