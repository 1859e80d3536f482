import { CloudOff } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '@/ui/Button.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'

interface EstadoFallidoProps {
  /** What could not be read. */
  readonly titulo: string
  readonly texto?: ReactNode
  readonly onReintentar: () => unknown
  readonly reintentando?: boolean
}

/** Stands where data should be that could not be read. Emptiness there would say that there are none. */
export function EstadoFallido({
  titulo,
  texto = 'Revisa tu conexión e intenta de nuevo.',
  onReintentar,
  reintentando,
}: EstadoFallidoProps) {
  return (
    <div role="alert">
      <EstadoVacio icono={CloudOff} titulo={titulo} texto={texto}>
        <Button variant="outline" ocupado={reintentando} onClick={() => void onReintentar()}>
          Reintentar
        </Button>
      </EstadoVacio>
    </div>
  )
}
