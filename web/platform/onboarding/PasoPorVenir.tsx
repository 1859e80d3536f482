import { CookingPot } from 'lucide-react'
import { Button } from '@/ui/Button.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'

interface PasoPorVenirProps {
  readonly titulo: string
  readonly onSaltar: () => void
}

/** Keeps the place of a step that is still being made. */
export function PasoPorVenir({ titulo, onSaltar }: PasoPorVenirProps) {
  return (
    <EstadoVacio icono={CookingPot} titulo={titulo} texto="Estamos preparando este paso.">
      <Button onClick={onSaltar}>Saltar</Button>
    </EstadoVacio>
  )
}
