import { telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import type { EstadoClubCobro } from '@/pos/club/EstadoClubCobro.ts'
import { type ClienteEscrito, leerCliente } from '@/pos/cobro/ClienteCobro.tsx'
import type { DetallesCobro } from '@/pos/cobro/DetallesCobro.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'

/** Whose purchase it becomes with the charge, where that has to be told. */
export function quienCompra(
  { customerPhone, customerId }: Pick<CuentaAbierta, 'customerPhone' | 'customerId'>,
  escrito: ClienteEscrito,
  club: EstadoClubCobro,
): Partial<DetallesCobro> {
  if (customerPhone) {
    // Captured without network, the order knows the number alone; the member has just read what they earn.
    const porLigar = club.inscribir || (club.cliente?.miembro && !customerId)
    return porLigar ? { clienteTelefono: telefonoDiezDigitos(customerPhone) } : {}
  }
  const { telefono, esTarjeta } = leerCliente(escrito, club)
  if (telefono.length !== 10) return {}
  return {
    clienteTelefono: telefono,
    ...(escrito.nombre.trim() && { clienteNombre: escrito.nombre.trim() }),
    ...(!esTarjeta && escrito.aceptaPromos !== null && { aceptaPromos: escrito.aceptaPromos }),
  }
}
