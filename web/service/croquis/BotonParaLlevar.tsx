/*
 * Draws the large takeaway button; its bag icon is hidden from screen readers, and each press goes
 * to the caller.
 */
import { ShoppingBag } from 'lucide-react'
import { PARA_LLEVAR } from '@/core/pedidos/tiposDePedido.ts'
import { Button } from '@/ui/Button.tsx'

export function BotonParaLlevar({ onClick }: { readonly onClick: () => void }) {
  return (
    <Button size="lg" className="sm:justify-self-end" onClick={onClick}>
      <ShoppingBag aria-hidden />
      {PARA_LLEVAR}
    </Button>
  )
}
