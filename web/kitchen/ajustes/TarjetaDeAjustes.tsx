import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

interface TarjetaDeAjustesProps {
  readonly titulo: string
  readonly texto: ReactNode
  readonly icono: LucideIcon
  readonly children: ReactNode
}

export function TarjetaDeAjustes({ titulo, texto, icono: Icono, children }: TarjetaDeAjustesProps) {
  return (
    <Tarjeta className="grid gap-5">
      <div className="flex gap-3">
        <Icono aria-hidden className="mt-0.5 size-5 shrink-0 text-enfasis" />
        <div className="min-w-0">
          <h2 className="font-semibold">{titulo}</h2>
          <p className="mt-0.5 text-sm text-pretty text-muted-foreground">{texto}</p>
        </div>
      </div>
      {children}
    </Tarjeta>
  )
}
