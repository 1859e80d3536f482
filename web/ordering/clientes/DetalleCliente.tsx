/*
 * Shows one customer in a dialog that is open for as long as it is mounted. It holds no state: all
 * that it shows comes from the customer it is given, and what the user starts goes back through
 * the callbacks. Editing, deleting and the history are only asked for here, while the addresses
 * and the club panel do their work inside and report changes with onCambio.
 */
import { History, Pencil, Phone, Trash2 } from 'lucide-react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { enlaceDeLlamada, formatearTelefono } from '@/core/texto/telefono.ts'
import { CifrasCliente } from '@/ordering/clientes/CifrasCliente.tsx'
import type { Cliente } from '@/ordering/clientes/Cliente.ts'
import type { TramiteDeCliente } from '@/ordering/clientes/DialogosDeCliente.tsx'
import { DireccionesCliente } from '@/ordering/clientes/DireccionesCliente.tsx'
import { fechaBreve, fechaLarga } from '@/ordering/clientes/fechaEnPalabras.ts'
import { PanelClubCliente } from '@/ordering/clientes/PanelClubCliente.tsx'
import { sePuedeBorrar } from '@/ordering/clientes/sePuedeBorrar.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'

interface DetalleClienteProps {
  readonly cliente: Cliente
  /**
   * Names the dialog that the owner should open for this customer; none of them is rendered here.
   */
  readonly onTramite: (tipo: TramiteDeCliente['tipo']) => void
  /**
   * Tells the owner that the customer's data have changed, since this component cannot read them
   * again itself.
   */
  readonly onCambio: () => void
  readonly onCerrar: () => void
}

export function DetalleCliente({ cliente, onTramite, onCambio, onCerrar }: DetalleClienteProps) {
  // Some of these may be empty: without notes their paragraph is left out, and without a last
  // order a dash stands for the date. Deleting asks sePuedeBorrar first, and a refusal closes the
  // details instead of opening the deletion.
  const { id, name, phone, notes, stats, created_at } = cliente
  return (
    <Dialogo
      abierto
      onCambio={onCerrar}
      titulo="Detalles del Cliente"
      pie={
        <Button variant="outline" onClick={onCerrar}>
          Cerrar
        </Button>
      }
    >
      <div className="grid gap-5">
        <div className="flex items-start gap-1">
          <div className="min-w-0 flex-1">
            <p className="text-xl font-semibold break-words">{name}</p>
            <a
              href={enlaceDeLlamada(phone)}
              className="inline-flex min-h-11 items-center gap-2 text-muted-foreground tabular-nums hover:underline"
            >
              <Phone aria-hidden className="size-4" />
              {formatearTelefono(phone)}
            </a>
          </div>
          <BotonIcono icono={Pencil} etiqueta={`Editar ${name}`} onClick={() => onTramite('edicion')} />
          <BotonIcono
            icono={Trash2}
            etiqueta={`Eliminar ${name}`}
            onClick={() => (sePuedeBorrar(cliente) ? onTramite('borrado') : onCerrar())}
          />
        </div>
        {notes && <p className="text-sm text-muted-foreground italic">"{notes}"</p>}
        <CifrasCliente
          cifras={{
            Pedidos: stats.totalOrders,
            Total: formatearMoneda(stats.totalSpent, 'lista'),
            Último: stats.lastOrderDate ? fechaBreve(stats.lastOrderDate) : '-',
          }}
        />
        <Button variant="outline" onClick={() => onTramite('historial')}>
          <History aria-hidden />
          Ver historial de pedidos
        </Button>
        <DireccionesCliente cliente={cliente} onCambio={onCambio} />
        <PanelClubCliente
          cliente={id}
          onReunido={() => {
            // The change is reported before closing, so the owner hears of it while this dialog is
            // still the one in use.
            onCambio()
            // What stands above was read before.
            onCerrar()
          }}
        />
        <p className="text-center text-xs text-muted-foreground">Registrado el {fechaLarga(created_at)}</p>
      </div>
    </Dialogo>
  )
}
