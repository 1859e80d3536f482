import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTitulo } from '@/core/pantalla/useTitulo.ts'

interface TituloDePasoProps {
  readonly icono?: LucideIcon
  readonly titulo: string
  readonly children: ReactNode
}

export function TituloDePaso({ icono: Icono, titulo, children }: TituloDePasoProps) {
  useTitulo(titulo)
  return (
    <header role={Icono && 'status'} className="grid gap-2">
      {Icono && (
        <span className="mb-2 grid size-12 place-items-center rounded-2xl bg-success/12 text-success">
          <Icono className="size-6" aria-hidden />
        </span>
      )}
      <h1 className="text-2xl font-semibold text-balance">{titulo}</h1>
      <p className="text-pretty text-muted-foreground">{children}</p>
    </header>
  )
}
