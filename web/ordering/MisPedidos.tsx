import { PaginaProxima } from '@/site/PaginaProxima.tsx'

export default function MisPedidos() {
  return <PaginaProxima titulo="Mis pedidos" />
}
