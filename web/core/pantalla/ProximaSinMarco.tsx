import { CookingPot } from 'lucide-react'
import type { ReactNode } from 'react'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'

interface ProximaSinMarcoProps {
  readonly titulo: string
  readonly children?: ReactNode
}

/** Keeps the place of a page that is still being made and stands alone, without the staff's frame. */
export function ProximaSinMarco({ titulo, children }: ProximaSinMarcoProps) {
  return (
    <main className="grid min-h-dvh place-content-center justify-items-center p-6">
      <h1 className="font-semibold text-2xl">{titulo}</h1>
      <EstadoVacio icono={CookingPot} titulo="La estamos preparando" texto="Muy pronto estará lista." />
      {children}
    </main>
  )
}
