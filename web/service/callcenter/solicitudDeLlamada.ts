/*
 * Maps a call, its customer and its destination to one flat request body, reading neither clock
 * nor stored state. The total comes in from the caller and is passed on unchanged.
 */
import type { Cliente } from '@/core/clientes/altaDeClientes.ts'
import type { DestinoDeLlamada } from '@/service/callcenter/destinoDeLlamada.ts'
import type { Llamada } from '@/service/callcenter/Llamada.ts'

/** The order as the backend takes it; the same call always gives the same request. */
export function solicitudDeLlamada(
  { numero, tipo, lineas, formaPago }: Llamada,
  { phone, name }: Pick<Cliente, 'name' | 'phone'>,
  { conReferencias, punto, sucursal, aMano }: DestinoDeLlamada,
  /** What the customer was told. */
  total_mostrado: number,
) {
  // Only a delivery carries the address; for another type it is null even if the destination still
  // holds one.
  const aDomicilio = tipo === 'delivery'
  // A missing point or branch is sent as null, whereas an empty note or protein leaves its key out
  // of the item.
  return {
    customer_phone: phone,
    customer_name: name,
    customer_address: aDomicilio ? conReferencias : null,
    lat: punto?.lat ?? null,
    lng: punto?.lng ?? null,
    order_type: tipo,
    branch: sucursal?.id ?? null,
    payment_method: formaPago,
    is_call_center: true,
    sucursal_manual: aMano,
    order_number: numero,
    total_mostrado,
    items: lineas.map(({ product_id, quantity, notes, protein_id }) => ({
      product_id,
      quantity,
      ...(notes && { notes }),
      ...(protein_id && { protein_id }),
    })),
  }
}
