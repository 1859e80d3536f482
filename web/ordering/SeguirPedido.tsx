import { ProximaSinMarco } from '@/core/pantalla/ProximaSinMarco.tsx'

export default function SeguirPedido() {
  return <ProximaSinMarco titulo="Sigue tu pedido" />
}
