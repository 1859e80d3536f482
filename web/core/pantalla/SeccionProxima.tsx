import { CookingPot } from 'lucide-react'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'

/** Keeps the place of a part of a screen that is still being made. */
export function SeccionProxima() {
  return <EstadoVacio icono={CookingPot} titulo="La estamos preparando" texto="Muy pronto estará lista." />
}
