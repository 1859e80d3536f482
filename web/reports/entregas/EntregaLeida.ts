import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

/** One delivery in full. What nobody has written down is null. */
export interface EntregaLeida {
  readonly cliente: {
    readonly nombre: string | null
    readonly telefono: string | null
    readonly correo: string | null
    /** How many orders the customer has made, this one included. */
    readonly pedidos: number
    readonly cliente_desde: string | null
  }
  readonly direccion: {
    readonly texto: string | null
    readonly entre_calles: string | null
    readonly referencias: string | null
    readonly lat: number | null
    readonly lng: number | null
    readonly distancia_km: number | null
  }
  readonly sucursal: string | null
  readonly pedido: {
    readonly numero: string | null
    readonly creado: string
    readonly prometido: string | null
    readonly notas: string | null
    readonly pagado_en_linea: boolean
    readonly pagado: boolean
    readonly envio: number | null
    readonly total: number
    readonly descuento: number | null
  }
  readonly repartidor: {
    readonly nombre: string | null
    readonly asignado: string | null
    readonly salio: string | null
    readonly entregado: string | null
  } | null
}

export async function leerEntrega(p_order_id: string): Promise<EntregaLeida> {
  const { data } = await clienteBackend
    .rpc('detalle_entrega', { p_order_id })
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return conForma<EntregaLeida>(data)
}
