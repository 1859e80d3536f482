import { useQuery } from '@tanstack/react-query'
import { Link } from 'react-router'
import { ItemEscalonado, RevelarEscalonado } from '@/core/movimiento/RevelarEscalonado.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { usePedidoSinRespuesta } from '@/ordering/checkout/usePedidoSinRespuesta.ts'
import { PaginaDeCliente } from '@/ordering/cuenta/PaginaDeCliente.tsx'
import { type PedidoDeInvitado, pedidosDeInvitado } from '@/ordering/historial/pedidosDeInvitado.ts'
import { TarjetaDeInvitado } from '@/ordering/historial/TarjetaDeInvitado.tsx'
import { TarjetaPedido } from '@/ordering/historial/TarjetaPedido.tsx'
import type { PedidoDelCliente } from '@/ordering/seguimiento/PedidoDelCliente.ts'
import { useCustomer } from '@/site/cliente/useCustomer.ts'
import { IlustracionPlatillo } from '@/site/ilustraciones/IlustracionPlatillo.tsx'
import { llamarApiCliente } from '@/site/pedidos/llamarApiCliente.ts'
import { Cargando } from '@/ui/Cargando.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'

/** What a customer has ordered, to be followed or ordered again. */
export default function MisPedidos() {
  // Whoever wonders whether his order has arrived looks here.
  usePedidoSinRespuesta()
  const deInvitado = pedidosDeInvitado()
  return (
    <PaginaDeCliente titulo="Mis pedidos" paraTodos={deInvitado.length > 0}>
      <Pedidos deInvitado={deInvitado} />
    </PaginaDeCliente>
  )
}

function Pedidos({ deInvitado }: { readonly deInvitado: readonly PedidoDeInvitado[] }) {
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
  if (isLoading || loading || roleLoading) return <Cargando>Cargando tus pedidos…</Cargando>
  // Whoever has made his account since, and does not find the order there, would order again.
  const sueltos = deInvitado.filter(({ id }) => !data?.some((pedido) => pedido.id === id))
  return (
    <>
      {sueltos.map((pedido) => (
        <TarjetaDeInvitado key={pedido.id} pedido={pedido} />
      ))}
      {data?.length ? (
        <RevelarEscalonado className="grid grid-cols-1 gap-5">
          {data.map((pedido) => (
            <ItemEscalonado key={pedido.id}>
              <TarjetaPedido pedido={pedido} />
            </ItemEscalonado>
          ))}
        </RevelarEscalonado>
      ) : isError ? (
        <EstadoFallido
          titulo="No pudimos cargar tus pedidos. Revisa tu conexión."
          texto={null}
          reintentando={isFetching}
          onReintentar={refetch}
        />
      ) : (
        sueltos.length === 0 && <SinPedidos />
      )}
      {!user && (
        <p className="text-center text-pretty text-muted-foreground">
          ¿Tienes cuenta?{' '}
          <Link
            to="/entrar"
            state={{ desde: '/mis-pedidos' }}
            className="font-medium text-foreground underline underline-offset-4"
          >
            Inicia sesión
          </Link>{' '}
          para ver todos tus pedidos.
        </p>
      )}
    </>
  )
}

function SinPedidos() {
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
