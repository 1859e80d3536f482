import { Banknote, CreditCard } from 'lucide-react'

interface PagoDeCuentaProps {
  readonly metodo: string
  readonly etiqueta: string
}

export function PagoDeCuenta({ metodo, etiqueta }: PagoDeCuentaProps) {
  const Icono = metodo === 'efectivo' ? Banknote : CreditCard
  return (
    <span className="inline-flex items-center gap-1.5">
      <Icono aria-hidden className="size-4 shrink-0 text-muted-foreground" />
      {etiqueta}
    </span>
  )
}
