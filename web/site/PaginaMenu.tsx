import { PaginaProxima } from '@/site/PaginaProxima.tsx'

export function PaginaMenu() {
  return <PaginaProxima titulo="Menú" />
}
