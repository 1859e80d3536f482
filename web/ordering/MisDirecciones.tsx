import { PaginaProxima } from '@/site/PaginaProxima.tsx'

export default function MisDirecciones() {
  return <PaginaProxima titulo="Mis direcciones" />
}
