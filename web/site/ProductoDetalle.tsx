import { PaginaProxima } from '@/site/PaginaProxima.tsx'

export default function ProductoDetalle() {
  return <PaginaProxima titulo="Platillo" />
}
