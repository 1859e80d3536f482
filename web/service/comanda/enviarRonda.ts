import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import { traePista } from '@/pos/cola/pistaDeRechazo.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { enviarPedido, type Remitente } from '@/pos/offline/enviarPedido.ts'
import type { LineaOffline } from '@/pos/offline/preciosOffline.ts'
import { comoSalioLaComanda } from '@/pos/ticket/avisarEnvio.ts'
import { nombreEnPromocion, notaDePromocion } from '@/pos/ticket/repartirPromocion.ts'
import { type LineaComanda, precioUnitarioLinea } from '@/service/comanda/LineaComanda.ts'
import type { Ronda } from '@/service/comanda/ronda.ts'
import { avisar } from '@/ui/avisos.tsx'

interface DestinoRonda {
  /** The table that orders; null for an order that leaves the restaurant. */
  readonly mesa: { readonly id: string; readonly table_number: number } | null
  /** The open order that gets the round; without one it begins an order. */
  readonly pedido: Pick<PedidoAbierto, 'id' | 'order_number' | 'notes'> | null
  /** What is noted on the table's orders. */
  readonly notasDeMesa?: readonly (string | null)[]
  /** How many guests sit down; null where nobody was asked. */
  readonly comensales: number | null
}

const SOBRE_LA_RONDA = 'envío de la ronda'

/** Sends a round to the kitchen, and tells the waiter where it did not simply go there. `clave` makes a repetition harmless. */
export async function enviarRonda(
  ronda: Ronda,
  { mesa, pedido, notasDeMesa = [], comensales }: DestinoRonda,
  clave: string,
  remitente: Remitente,
): Promise<'creada' | 'guardada' | 'fallida' | 'cerrada'> {
  try {
    const enviada = await enviarPedido(
      {
        tipo: mesa ? 'mesa' : 'para_llevar',
        items: ronda.map(lineaParaEnviar),
        orderIdDestino: pedido?.id ?? null,
        folioDestino: pedido?.order_number ?? null,
        notas: pedido?.notes ?? null,
        notasDeMesa,
        tableId: mesa?.id ?? null,
        tableNumber: mesa?.table_number ?? null,
        guests: comensales,
        clave,
      },
      remitente,
    )
    avisar.retirar(SOBRE_LA_RONDA)
    if (enviada.tipo === 'creado') return 'creada'
    const { folio, impreso } = enviada
    const comanda = comoSalioLaComanda(enviada)
    avisar[impreso ? 'exito' : 'error'](
      folio ? `Guardado sin internet · ${folio}` : 'Ronda guardada sin internet',
      { descripcion: impreso ? `${comanda} Se sube sola cuando vuelva el internet.` : comanda },
    )
    return 'guardada'
  } catch (causa) {
    const motivo = palabrasDelError(causa, 'No se pudo enviar el pedido. Intenta nuevamente.')
    const cerrada = traePista(causa, 'pedido_cerrado')
    avisar.error(cerrada ? motivo : 'Error', {
      descripcion: cerrada ? 'Envía otra vez para abrir una cuenta nueva.' : motivo,
      sobre: SOBRE_LA_RONDA,
    })
    return cerrada ? 'cerrada' : 'fallida'
  }
}

/**
 * The line as it is sent. The backend names and prices it by itself; without network this device does, by this name and
 * price.
 */
export function lineaParaEnviar(linea: LineaComanda): LineaOffline {
  const { product, protein, promocion, notes, quantity, armado } = linea
  const nombre = protein ? `${product.name} (${protein.name})` : product.name
  return {
    product_id: product.id,
    quantity,
    notes: promocion
      ? notaDePromocion({ name: promocion.nombre }, notes)
      : [protein?.name, notes.trim()].filter(Boolean).join(' · ') || null,
    protein_id: protein?.id ?? null,
    promo_id: promocion?.id ?? null,
    promo_grupo: promocion?.grupo ?? null,
    ...(armado && { armado }),
    unit_price: precioUnitarioLinea(linea),
    nombre: promocion ? nombreEnPromocion(product.name, promocion.nombre, promocion.gratis) : nombre,
  }
}
