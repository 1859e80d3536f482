import type { ReactNode } from 'react'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

interface TarjetaDatoProps {
  readonly titulo: string
  readonly valor: ReactNode
  readonly nota?: string
}

export function TarjetaDato({ titulo, valor, nota }: TarjetaDatoProps) {
  return (
    <Tarjeta className="grid content-start gap-1">
      <h2 className="font-sans text-sm font-normal tracking-normal text-muted-foreground">{titulo}</h2>
      <p className="font-display text-2xl font-semibold wrap-anywhere tabular-nums">{valor}</p>
      {nota && <p className="text-sm text-muted-foreground">{nota}</p>}
    </Tarjeta>
  )
}
