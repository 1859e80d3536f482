import { ProximaSinMarco } from '@/core/pantalla/ProximaSinMarco.tsx'

export default function EstadoPedido() {
  return <ProximaSinMarco titulo="Tu pedido" />
}
