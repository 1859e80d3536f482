import { PaginaProxima } from '@/site/PaginaProxima.tsx'

export default function MiCuenta() {
  return <PaginaProxima titulo="Mi cuenta" />
}
