import { PaginaProxima } from '@/site/PaginaProxima.tsx'

export default function Club() {
  return <PaginaProxima titulo="Club de lealtad" />
}
