/*
 * Asks for confirmation and deletes a customer, after checking again what could forbid it. The
 * checks run from a fresh read of the customer, through the club's movements, to the refusal that
 * the database itself may give. A refusal closes the dialog, a failure leaves it open to try
 * again, and only a real deletion calls onCambio.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { borrarFila } from '@/core/backend/filas.ts'
import { nombreClubLealtad } from '@/core/empresa/empresaActual.ts'
import type { Cliente } from '@/ordering/clientes/Cliente.ts'
import { leerClientes } from '@/ordering/clientes/leerClientes.ts'
import { sePuedeBorrar } from '@/ordering/clientes/sePuedeBorrar.ts'
import { avisar } from '@/ui/avisos.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'

interface DialogoBorrarClienteProps {
  readonly cliente: Cliente
  readonly onCambio: () => void
  readonly onCerrar: () => void
}

export function DialogoBorrarCliente({ cliente, onCambio, onCerrar }: DialogoBorrarClienteProps) {
  async function eliminar(): Promise<void> {
    try {
      // Somebody may have paid since the book was read.
      const [actual] = await leerClientes([cliente.id])
      // A customer no longer found skips this check and goes on to the next ones.
      if (actual && !sePuedeBorrar(actual)) return onCerrar()
      if (await tieneMovimientos(cliente.id)) {
        avisar.error('No se puede eliminar', {
          descripcion: `Tiene saldo o movimientos de ${nombreClubLealtad()}.`,
        })
        return onCerrar()
      }
      // The addresses go with the customer.
      const error = await borrarFila('customers', cliente.id)
      // The backend refuses by itself while an order is under way, and its own message is shown as
      // the reason.
      if (error?.hint === 'pedido_en_curso') {
        avisar.error('No se puede eliminar', { descripcion: error.message })
        return onCerrar()
      }
      // Thrown to the catch just below, so that a failed deletion and a failed read end in the
      // same notice.
      if (error) throw error
    } catch {
      avisar.error('Error', { descripcion: 'No se pudo eliminar el cliente' })
      return
    }
    avisar.exito('Cliente eliminado', { descripcion: 'El cliente ha sido eliminado correctamente' })
    onCerrar()
    onCambio()
  }

  return (
    <DialogoFormulario
      titulo="¿Eliminar cliente?"
      descripcion={`Se eliminarán todos los datos de "${cliente.name}", incluyendo direcciones.`}
      accion="Eliminar"
      destructiva
      ancho="chico"
      onEnviar={eliminar}
      onCerrar={onCerrar}
    >
      {null}
    </DialogoFormulario>
  )
}

/**
 * Asks for the count alone, without rows. A failed query throws and so stops the deletion in
 * eliminar.
 */
async function tieneMovimientos(cliente: string): Promise<boolean> {
  const { count } = await clienteBackend
    .from('club_movimientos')
    .select('id', { count: 'exact', head: true })
    .eq('customer_id', cliente)
    .throwOnError()
  // A missing count (null) also gives true, so the customer is kept when the number is not known.
  return count !== 0
}
