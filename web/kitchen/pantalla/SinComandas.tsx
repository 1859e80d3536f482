import { CookingPot } from 'lucide-react'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'

/** Shows `texto` where there is no work, and nothing until the rounds were read: nobody knows yet. */
export function SinComandas({ leidas, texto }: { readonly leidas: boolean; readonly texto: string }) {
  if (!leidas) return null
  return (
    <div className="grid h-full place-items-center">
      <EstadoVacio icono={CookingPot} titulo="Sin comandas" texto={texto} />
    </div>
  )
}
