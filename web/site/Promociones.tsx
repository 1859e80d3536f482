import { PaginaProxima } from '@/site/PaginaProxima.tsx'

export default function Promociones() {
  return <PaginaProxima titulo="Promociones" />
}
