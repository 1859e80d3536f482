import { CookingPot } from 'lucide-react'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'

/** Keeps the place of a screen that is still being made. */
export function PantallaProxima({ titulo }: { readonly titulo: string }) {
  return (
    <EstadoVacio icono={CookingPot} titulo={titulo} texto="La estamos preparando. Muy pronto estará lista." />
  )
}
