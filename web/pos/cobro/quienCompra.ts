import { esTelefono, telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import type { EstadoClubCobro } from '@/pos/club/EstadoClubCobro.ts'
import { type ClienteEscrito, leerCliente } from '@/pos/cobro/ClienteCobro.tsx'
import type { DetallesCobro } from '@/pos/cobro/DetallesCobro.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'

/** The customer to whom the charge is to give the purchase; nothing where the order knows its customer already. */
export function quienCompra(
  { customerPhone, customerId }: Pick<CuentaAbierta, 'customerPhone' | 'customerId'>,
  escrito: ClienteEscrito,
  club: EstadoClubCobro,
): Partial<DetallesCobro> {
  const clienteId = club.cliente?.customer_id ?? customerId
  if (customerPhone || customerId) {
    // An order that was captured without network knows only the number: without this, the member would not get the
    // cashback that the dialog has promised.
    const porLigar = club.inscribir || (club.cliente?.miembro && !customerId)
    return porLigar ? quien(clienteId, telefonoDiezDigitos(customerPhone ?? '')) : {}
  }
  const { telefono, esTarjeta } = leerCliente(escrito, club)
  // A card may be of an account without a number.
  if (!(esTelefono(telefono) || (esTarjeta && clienteId))) return {}
  return {
    ...quien(clienteId, telefono),
    ...(escrito.nombre.trim() && { clienteNombre: escrito.nombre.trim() }),
    ...(!esTarjeta && escrito.aceptaPromos !== null && { aceptaPromos: escrito.aceptaPromos }),
  }
}

const quien = (clienteId: string | null, telefono: string): Partial<DetallesCobro> => ({
  ...(clienteId && { clienteId }),
  ...(esTelefono(telefono) && { clienteTelefono: telefono }),
})
