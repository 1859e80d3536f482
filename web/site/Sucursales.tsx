import { PaginaProxima } from '@/site/PaginaProxima.tsx'

export default function Sucursales() {
  return <PaginaProxima titulo="Sucursales" />
}
