import { PaginaProxima } from '@/site/PaginaProxima.tsx'

export default function Baja() {
  return <PaginaProxima titulo="Promociones por correo" />
}
