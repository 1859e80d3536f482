import { PaginaProxima } from '@/site/PaginaProxima.tsx'

export default function Contacto() {
  return <PaginaProxima titulo="Contacto" />
}
