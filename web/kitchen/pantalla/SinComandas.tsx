import { CookingPot } from 'lucide-react'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'

/** `texto` where there is no work; while nothing was read yet nobody knows, and nothing is said. */
export function SinComandas({ leidas, texto }: { readonly leidas: boolean; readonly texto: string }) {
  if (!leidas) return null
  return (
    <div className="grid h-full place-items-center">
      <EstadoVacio icono={CookingPot} titulo="Sin comandas" texto={texto} />
    </div>
  )
}
