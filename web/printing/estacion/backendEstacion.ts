import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { agrupar } from '@/core/colecciones/agrupar.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { idDispositivo } from '@/core/local/idDispositivo.ts'
import { juntarIndicaciones } from '@/core/pedidos/juntarIndicaciones.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { OpcionesDeEstacion } from '@/printing/estacion/crearEstacionComandas.ts'
import { AREA_GENERAL } from '@/printing/estacion/repartirPorArea.ts'
import type { RenglonDePedido } from '@/printing/estacion/rondas.ts'
import { seImprimioAqui } from '@/printing/estacion/rondasDeEsteEquipo.ts'

/** The limit of each request: a dead line accepts one and never answers, which would hold up the printers. */
const PACIENCIA_MS = 10_000
const ENTRE_RECLAMOS_MS = 1_000

type DeBackend = Pick<OpcionesDeEstacion, 'cargar' | 'releer' | 'meseros' | 'reclamar' | 'confirmar'>

/** The table at which an order is open; null for what has been paid or leaves the restaurant. */
function mesaAbierta(pedido: RenglonDePedido['orders']): string | null {
  return pedido && !pedido.is_takeaway && pedido.status !== 'pagado' ? pedido.table_id : null
}

/** What a branch's print station asks of the backend. */
export function backendEstacion(branchId: string): DeBackend {
  const p_device = idDispositivo()
  const p_pagina = nuevoUuid()
  // The backend's functions take null for any argument, though their types do not say so.
  const deArea = (areaId: string) => (areaId === AREA_GENERAL ? null : areaId) as string

  const renglones = () =>
    clienteBackend
      .from('order_items')
      .select(
        `id, order_id, batch_id, product_name, quantity, notes, created_at, recibido_en,
         orders!inner(order_number, order_type, table_id, status, cancelled_by, waiter_id, customer_name, is_takeaway,
           notes, restaurant_tables(table_number)),
         products(work_area_id, areas_extra, no_va_a_cocina)`,
      )
      .eq('branch_id', branchId)
      .order('created_at')
      .order('orden')
      .abortSignal(AbortSignal.timeout(PACIENCIA_MS))

  /** With what is noted on any open order of the same table. Without that no ticket is printed: it may be an allergy. */
  async function conNotasDeLaMesa(leidos: readonly RenglonDePedido[]): Promise<readonly RenglonDePedido[]> {
    const mesas = new Set(leidos.flatMap(({ orders }) => mesaAbierta(orders) ?? []))
    if (mesas.size === 0) return leidos
    const { data } = await clienteBackend
      .from('orders')
      .select('table_id, notes')
      .eq('branch_id', branchId)
      .in('table_id', [...mesas])
      .in('status', ['pendiente', 'preparando', 'preparado'])
      .eq('is_takeaway', false)
      .not('notes', 'is', null)
      .order('created_at')
      .abortSignal(AbortSignal.timeout(PACIENCIA_MS))
      .throwOnError()
    const notas = agrupar(data, ({ table_id }) => table_id)
    return leidos.map((renglon) => {
      const { orders } = renglon
      const deLaMesa = notas.get(mesaAbierta(orders))
      if (!orders || !deLaMesa) return renglon
      return {
        ...renglon,
        orders: { ...orders, notes: juntarIndicaciones(deLaMesa.map(({ notes }) => notes)) },
      }
    })
  }

  return {
    cargar: async (desde) =>
      conNotasDeLaMesa(
        await traerTodo(() => renglones().or(`created_at.gte.${desde},recibido_en.gte.${desde}`)),
      ),

    async releer(ronda) {
      const { data } = await renglones()
        .or(`batch_id.eq.${ronda},and(batch_id.is.null,order_id.eq.${ronda})`)
        .throwOnError()
      return conNotasDeLaMesa(data)
    },

    async meseros(ids) {
      const { data } = await clienteBackend
        .from('profiles')
        .select('user_id, full_name')
        .in('user_id', ids)
        .abortSignal(AbortSignal.timeout(PACIENCIA_MS))
      return new Map(data?.flatMap(({ user_id, full_name }) => (full_name ? [[user_id, full_name]] : [])))
    },

    async reclamar(ronda, areaId, p_avisada, p_renglones) {
      // A round that was sold without network is on paper already; the queue has yet to tell the backend.
      if (seImprimioAqui(ronda)) return 'no'
      const preguntar = () =>
        rpcSeguro(
          'reclamar_comanda',
          {
            p_batch: ronda,
            p_area: deArea(areaId),
            p_branch: branchId,
            p_device,
            p_pagina,
            p_avisada,
            p_renglones: [...p_renglones],
          },
          { esperaMs: PACIENCIA_MS },
        )
      let respuesta = await preguntar()
      // Asked a second time at once: a line that has only hiccuped is back by now, and the kitchen waits.
      if (respuesta.status === 0) {
        await new Promise((seguir) => setTimeout(seguir, ENTRE_RECLAMOS_MS))
        respuesta = await preguntar()
      }
      const { data, error } = respuesta
      if (!error) return data === null ? 'ocupada' : data ? 'si' : 'no'
      if (error.code === 'PGRST202' || error.message.includes('Could not find the function')) return 'sin_rpc'
      if (esErrorTransitorio(error)) return 'error'
      console.error('[comandera] reclamar_comanda', error.message)
      return 'no'
    },

    /**
     * Tries for more than a minute: when the backend hears nothing, another page of this till prints the part again
     * after 45 seconds, and another till after 90.
     */
    async confirmar(ronda, areaId, resultado) {
      for (const esperaMs of [0, 5_000, 10_000, 15_000, 20_000, 30_000]) {
        await new Promise((seguir) => setTimeout(seguir, esperaMs))
        const { error } = await rpcSeguro(
          'confirmar_comanda',
          {
            p_batch: ronda,
            p_area: deArea(areaId),
            p_device,
            p_ok: resultado.ok,
            p_error: (resultado.ok ? null : resultado.error) as string,
          },
          { esperaMs: PACIENCIA_MS },
        )
        if (!esErrorTransitorio(error)) return
      }
    },
  }
}
