/*
 * Turns what is to be done with a table into the dialog that does it. The `tipo` of `porHacer`
 * chooses the dialog, and for everything but adding it brings the table along. Transferring and
 * cancelling get that table's open orders, picked from all those of the room. The state lives with
 * the caller, which learns of changes and of closing through the two callbacks.
 */
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { CancelOrderModal } from '@/pos/cancelacion/CancelOrderModal.tsx'
import { pedidoPorCancelar } from '@/pos/cancelacion/pedidoPorCancelar.ts'
import { pedidosAbiertosDeMesa } from '@/pos/cuentaDigital/cuentaDigital.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { leerPedidosAbiertos } from '@/pos/cuentas/leerPedidosAbiertos.ts'
import { DialogoTransferirMesa } from '@/pos/mesas/DialogoTransferirMesa.tsx'
import { DialogoMesa } from '@/service/mesas/DialogoMesa.tsx'
import type { Mesa } from '@/service/mesas/Mesa.ts'
import { avisar } from '@/ui/avisos.tsx'

/**
 * `mesa` exists on the second member alone, so TypeScript lets it be read only after `tipo` has
 * ruled out 'agregar'.
 */
export type PorHacerConMesa =
  { readonly tipo: 'agregar' } | { readonly tipo: 'editar' | 'transferir' | 'cancelar'; readonly mesa: Mesa }

interface DialogosDeMesaProps {
  readonly porHacer: PorHacerConMesa
  readonly mesas: readonly Mesa[]
  readonly pedidos: readonly PedidoAbierto[]
  readonly onCambio: () => void
  readonly onCerrar: () => void
}

/** What is done with a table besides ordering. */
export function DialogosDeMesa({ porHacer, mesas, pedidos, onCambio, onCerrar }: DialogosDeMesaProps) {
  const { currentBranchId } = useBranch()
  switch (porHacer.tipo) {
    // Without a current branch nothing is drawn, because the new row needs its `branch_id`.
    case 'agregar':
      return (
        currentBranchId && (
          <DialogoMesa
            titulo="Agregar Nueva Mesa"
            forma={{ tipo: 'nueva', branchId: currentBranchId }}
            mesas={mesas}
            exito="Mesa agregada exitosamente"
            onGuardada={onCambio}
            onCerrar={onCerrar}
          />
        )
      )
    case 'editar':
      return (
        <DialogoMesa
          titulo="Editar Mesa"
          forma={{ tipo: 'existente', mesa: porHacer.mesa }}
          mesas={mesas}
          exito="Mesa actualizada"
          onGuardada={onCambio}
          onCerrar={onCerrar}
        />
      )
    case 'transferir':
      return (
        <DialogoTransferirMesa
          abierto
          onCerrar={onCerrar}
          sourceTable={porHacer.mesa}
          pedidos={pedidosAbiertosDeMesa(pedidos, porHacer.mesa.id)}
          onTransferComplete={onCambio}
        />
      )
    case 'cancelar':
      return (
        <CancelOrderModal
          abierto
          onCerrar={onCerrar}
          titulo={`Mesa ${porHacer.mesa.table_number}`}
          pedidos={pedidosAbiertosDeMesa(pedidos, porHacer.mesa.id).map((pedido) =>
            pedidoPorCancelar(pedido),
          )}
          releer={async (ids) => {
            // Reads these orders again instead of trusting `pedidos`, which may have aged while
            // the dialog was open. With no branch, or nothing read, the answer is an empty list.
            const leidos = currentBranchId && (await leerPedidosAbiertos(currentBranchId, new Set(ids)))
            return (leidos ? leidos.pedidos : []).map((pedido) => pedidoPorCancelar(pedido))
          }}
          onCancelled={({ length }) => {
            // One order gives 'Pedido cancelado', three give '3 pedidos cancelados'.
            avisar.exito(length === 1 ? 'Pedido cancelado' : `${length} pedidos cancelados`)
            onCambio()
          }}
        />
      )
  }
}
