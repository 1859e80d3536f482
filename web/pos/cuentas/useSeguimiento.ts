import { useEffect, useEffectEvent } from 'react'
import { abrirCanal, type Cambio } from '@/core/cambios/abrirCanal.ts'
import { crearRecargador } from '@/core/cambios/crearRecargador.ts'
import { soloNovedades } from '@/core/cambios/soloNovedades.ts'
import { borradosDeTabla, cambiosDeTabla, filtroSucursal } from '@/core/cambios/suscripciones.ts'
import { vigilarResincronizacion } from '@/core/cambios/vigilarResincronizacion.ts'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import type { Noticia } from '@/core/pedidos/pedidosQueCambiaron.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'

const DE_COCINA = ['kitchen_completed_batches', 'kitchen_crossed_items']

/** What a screen shows of a branch's open orders. */
interface Cargador {
  /** The backend is there, and did not answer the last question. */
  readonly sinRespuesta: boolean
  /** Reads all open orders anew. */
  cargar(): Promise<unknown>
  /** Reads anew the orders that these changes concern. */
  ponerAlDia(noticias: readonly Noticia[]): Promise<unknown>
  /** Lays the queue over what was read last. */
  recalcular(): Promise<unknown>
  /** Whether a deleted row belonged to what is shown; feeds tell of deletions in every branch. */
  muestra(id: unknown): boolean
}

interface Seguimiento {
  readonly branchId: string | null
  readonly ops: readonly OperacionCola[]
  readonly canal: string
  /** The tables whose changes count, besides the kitchen's. */
  readonly tablas: readonly string[]
}

/** Keeps what is shown up to date with other terminals, the kitchen, this device's queue and the network. */
export function useSeguimiento(
  cargador: Cargador | null,
  { branchId, ops, canal, tablas }: Seguimiento,
): void {
  const { enLinea } = useConexion()

  // The loader reads the queue itself; here only its change counts.
  const recalcular = useEffectEvent(() => void cargador?.recalcular())
  useEffect(() => {
    if (ops) recalcular()
  }, [ops])

  useEffect(() => {
    if (enLinea) void cargador?.cargar()
  }, [cargador, enLinea])
  useReintento(cargador !== null, () => cargador?.sinRespuesta && cargador.cargar())

  useEffect(() => {
    if (!cargador) return
    const noticias: Noticia[] = []
    const recargador = crearRecargador(() => cargador.ponerAlDia(noticias.splice(0)))
    const vigilancia = vigilarResincronizacion(() => cargador.cargar())
    const filtro = filtroSucursal(branchId)
    const anotar = (tabla: string) => (cambio: Cambio) => {
      noticias.push({ tabla, cambio })
      recargador.pedir()
    }
    const siSeMuestra = (tabla: string) => (cambio: Cambio) => {
      const id = 'id' in cambio.old ? cambio.old.id : undefined
      if (id === undefined || cargador.muestra(id)) anotar(tabla)(cambio)
    }
    const cerrar = abrirCanal(
      canal,
      [
        ...[...tablas, ...DE_COCINA].map((tabla) => ({
          suscripcion: cambiosDeTabla(tabla, filtro),
          alCambiar: soloNovedades(tabla, anotar(tabla)),
        })),
        ...tablas.map((tabla) => ({ suscripcion: borradosDeTabla(tabla), alCambiar: siSeMuestra(tabla) })),
        ...DE_COCINA.map((tabla) => ({ suscripcion: borradosDeTabla(tabla), alCambiar: anotar(tabla) })),
      ],
      vigilancia.alCambiarEstado,
    )
    return () => {
      vigilancia.quitar()
      recargador.cancelar()
      cerrar()
    }
  }, [cargador, branchId, canal, tablas])
}
