import { ShoppingBag } from 'lucide-react'
import { Button } from '@/ui/Button.tsx'

export function BotonParaLlevar({ onClick }: { readonly onClick: () => void }) {
  return (
    <Button size="lg" className="sm:justify-self-end" onClick={onClick}>
      <ShoppingBag aria-hidden />
      Para Llevar
    </Button>
  )
}
