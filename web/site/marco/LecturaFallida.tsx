import { CloudOff } from 'lucide-react'
import { useReintento } from '@/core/conexion/useReintento.ts'

interface LecturaFallidaProps {
  /** What could not be read. */
  readonly titulo: string
  readonly onReintentar: () => unknown
}

/**
 * Stands where the site could not read what belongs there, and goes on trying. Emptiness would tell a guest on a bad line that
 * the dish, the promotion or the branch is gone.
 */
export function LecturaFallida({ titulo, onReintentar }: LecturaFallidaProps) {
  useReintento(true, onReintentar)
  return (
    <div role="alert" className="sitio grid justify-items-center px-6 py-20 text-center">
      <CloudOff aria-hidden className="size-12 text-enfasis" strokeWidth={1.5} />
      <p className="sitio-h mt-5 text-2xl text-balance">{titulo}</p>
      <p className="sitio-texto mt-2 mb-7">Revisa tu conexión: lo intentamos de nuevo.</p>
      <button type="button" onClick={() => void onReintentar()} className="sitio-btn sitio-btn-contorno">
        Reintentar
      </button>
    </div>
  )
}
