/*
 * Draws the one dialog that belongs to what is being done with a customer. The parent holds that
 * state: tramite says which dialog is open, and onTramite replaces it or, with null, closes it.
 */
import type { Cliente } from '@/ordering/clientes/Cliente.ts'
import { DetalleCliente } from '@/ordering/clientes/DetalleCliente.tsx'
import { DialogoBorrarCliente } from '@/ordering/clientes/DialogoBorrarCliente.tsx'
import { DialogoEditarCliente } from '@/ordering/clientes/DialogoEditarCliente.tsx'
import { HistorialCliente } from '@/ordering/clientes/HistorialCliente.tsx'

/** What somebody is doing with a customer of the book. */
export interface TramiteDeCliente {
  readonly tipo: 'detalle' | 'historial' | 'edicion' | 'borrado'
  readonly cliente: Cliente
}

interface DialogosDeClienteProps {
  readonly tramite: TramiteDeCliente
  readonly onTramite: (tramite: TramiteDeCliente | null) => void
  readonly onCambio: () => void
}

export function DialogosDeCliente({ tramite, onTramite, onCambio }: DialogosDeClienteProps) {
  const { tipo, cliente } = tramite
  const lazos = {
    cliente,
    onCerrar: () => onTramite(null),
    onCambio,
  }
  // The cases cover the whole union of tipo, so each value returns a dialog without a default.
  switch (tipo) {
    case 'detalle':
      // The detail view opens another dialog by swapping tipo for the same customer. Closing that
      // one passes null, so it does not lead back to the detail.
      return <DetalleCliente {...lazos} onTramite={(otro) => onTramite({ tipo: otro, cliente })} />
    case 'historial':
      return <HistorialCliente {...lazos} />
    case 'edicion':
      return <DialogoEditarCliente {...lazos} />
    case 'borrado':
      return <DialogoBorrarCliente {...lazos} />
  }
}
