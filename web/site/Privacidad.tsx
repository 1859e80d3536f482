import { PaginaProxima } from '@/site/PaginaProxima.tsx'

export default function Privacidad() {
  return <PaginaProxima titulo="Aviso de privacidad" />
}
