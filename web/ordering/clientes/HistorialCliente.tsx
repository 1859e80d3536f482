/*
 * Reads the orders of one customer, newest first, and lists them in a dialog with number, state,
 * date, kind and total. The read goes through useLectura, and its data and error decide whether
 * the body shows a skeleton, a failure text, an empty text or the rows. Nothing is written from
 * here.
 */
import { useEffect } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { estadosDePedido } from '@/core/pedidos/estadosDePedido.ts'
import { tiposDePedido } from '@/core/pedidos/tiposDePedido.ts'
import type { Cliente } from '@/ordering/clientes/Cliente.ts'
import { fechaYHora } from '@/ordering/clientes/fechaEnPalabras.ts'
import { totalDePedido } from '@/ordering/seguimiento/PedidoDelCliente.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { ChipEstadoMapeado } from '@/ui/ChipEstado.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

/**
 * These are the columns named in the select of leerPedidos. The two lists must change together, or
 * the rows lack a field that the type promises.
 */
type Pedido = Pick<
  Fila<'orders'>,
  'id' | 'order_number' | 'total' | 'discount_amount' | 'status' | 'created_at' | 'order_type'
>

/**
 * The delivery entry comes after the spread, so it replaces the shared label in this dialog only.
 */
const TIPOS = { ...tiposDePedido, delivery: 'Delivery' }
const FALLA = 'No se pudo cargar el historial de pedidos'

/**
 * A failed query rejects through throwOnError, so it is not taken for a customer without orders.
 */
async function leerPedidos(cliente: string): Promise<readonly Pedido[]> {
  const { data } = await clienteBackend
    .from('orders')
    .select('id, order_number, total, discount_amount, status, created_at, order_type')
    .eq('customer_id', cliente)
    .order('created_at', { ascending: false })
    .throwOnError()
  return data
}

interface HistorialClienteProps {
  readonly cliente: Cliente
  readonly onCerrar: () => void
}

export function HistorialCliente({ cliente, onCerrar }: HistorialClienteProps) {
  const { datos: pedidos, falla } = useLectura({
    clave: ['pedidos-del-cliente', cliente.id],
    // The customer's id is part of the key above as well, which keeps the readings of different
    // customers apart.
    leer: () => leerPedidos(cliente.id),
  })
  // The notice is raised in an effect that depends on falla, so renders for other reasons do not
  // raise it again.
  useEffect(() => {
    if (falla) avisar.error('Error', { descripcion: FALLA })
  }, [falla])
  // Both the skeleton and the failure text need pedidos to be missing: if a reading fails while
  // orders are already there, the list stays and only the notice tells. An order without a number
  // goes by the first six characters of its id, so "a1b2c3d4" reads #a1b2c3, and one without a
  // status is shown as 'pendiente'.
  return (
    <Dialogo
      abierto
      onCambio={onCerrar}
      titulo={`Historial - ${cliente.name}`}
      pie={
        <Button variant="outline" onClick={onCerrar}>
          Cerrar
        </Button>
      }
    >
      {!pedidos && !falla && <EsqueletoLista filas={4} />}
      {!pedidos && falla && <p className="py-10 text-center text-muted-foreground">{FALLA}</p>}
      {pedidos?.length === 0 && (
        <p className="py-10 text-center text-muted-foreground">No hay pedidos registrados</p>
      )}
      <ul className="divide-y">
        {pedidos?.map((pedido) => (
          <li key={pedido.id} className="flex items-start justify-between gap-4 py-3">
            <div className="grid gap-1">
              <p className="flex flex-wrap items-center gap-2 font-medium">
                #{pedido.order_number || pedido.id.slice(0, 6)}
                <ChipEstadoMapeado estado={pedido.status || 'pendiente'} etiquetas={estadosDePedido} />
              </p>
              <p className="flex flex-wrap items-center gap-2 text-sm text-muted-foreground">
                {fechaYHora(pedido.created_at)}
                {pedido.order_type && <Insignia>{TIPOS[pedido.order_type]}</Insignia>}
              </p>
            </div>
            <span className="font-semibold tabular-nums">
              {formatearMoneda(totalDePedido(pedido), 'lista')}
            </span>
          </li>
        ))}
      </ul>
    </Dialogo>
  )
}
