import { PaginaProxima } from '@/site/PaginaProxima.tsx'

export default function SucursalDetalle() {
  return <PaginaProxima titulo="Sucursal" />
}
