import { useQuery } from '@tanstack/react-query'
import { Link } from 'react-router'
import { ItemEscalonado, RevelarEscalonado } from '@/core/movimiento/RevelarEscalonado.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { PaginaDeCliente } from '@/ordering/cuenta/PaginaDeCliente.tsx'
import { TarjetaPedido } from '@/ordering/historial/TarjetaPedido.tsx'
import type { PedidoDelCliente } from '@/ordering/seguimiento/PedidoDelCliente.ts'
import { useCustomer } from '@/site/cliente/useCustomer.ts'
import { IlustracionPlatillo } from '@/site/ilustraciones/IlustracionPlatillo.tsx'
import { llamarApiCliente } from '@/site/pedidos/llamarApiCliente.ts'
import { Cargando } from '@/ui/Cargando.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'

/** What a customer has ordered, to be followed or ordered again. */
export default function MisPedidos() {
  return (
    <PaginaDeCliente titulo="Mis pedidos">
      <Pedidos />
    </PaginaDeCliente>
  )
}

function Pedidos() {
  const { user, loading, roleLoading } = useAuth()
  const { isCustomer } = useCustomer()
  const { data, isLoading, isError, isFetching, refetch } = useQuery({
    queryKey: ['pedidos-del-cliente', user?.id],
    queryFn: async () => {
      const { orders = [] } = await llamarApiCliente<{ orders: readonly PedidoDelCliente[] }>('orders')
      return orders
    },
    enabled: isCustomer,
    retry: 1,
  })
  if (data?.length) {
    return (
      <RevelarEscalonado className="grid grid-cols-1 gap-5">
        {data.map((pedido) => (
          <ItemEscalonado key={pedido.id}>
            <TarjetaPedido pedido={pedido} />
          </ItemEscalonado>
        ))}
      </RevelarEscalonado>
    )
  }
  if (isError) {
    return (
      <EstadoFallido
        titulo="No pudimos cargar tus pedidos. Revisa tu conexión."
        texto={null}
        reintentando={isFetching}
        onReintentar={refetch}
      />
    )
  }
  if (isLoading || loading || roleLoading) return <Cargando>Cargando tus pedidos…</Cargando>
  return (
    <div className="grid justify-items-center py-10 text-center">
      <IlustracionPlatillo className="size-24 text-enfasis" />
      <p className="mt-4 mb-7 text-lg">Aún no tienes pedidos.</p>
      <Link to="/menu" className="sitio-btn sitio-btn-primario">
        Ver el menú
      </Link>
    </div>
  )
}
