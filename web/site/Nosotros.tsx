import { PaginaProxima } from '@/site/PaginaProxima.tsx'

export default function Nosotros() {
  return <PaginaProxima titulo="Nosotros" />
}
