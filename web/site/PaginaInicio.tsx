import { PantallaProxima } from '@/core/pantalla/PantallaProxima.tsx'

export function PaginaInicio() {
  return <PantallaProxima titulo="Inicio" />
}
