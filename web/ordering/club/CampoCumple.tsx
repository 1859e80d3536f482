/*
 * Renders a labelled date input for a birthday, with a cake icon before the label. It keeps no
 * state: the parent owns the value and hears of changes through the callback.
 */
import { Cake } from 'lucide-react'
import { EntradaFecha } from '@/core/fechas/EntradaFecha.tsx'
import { Campo } from '@/ui/Campo.tsx'

interface CampoCumpleProps {
  readonly etiqueta: string
  /** As `yyyy-MM-dd`, or empty. */
  readonly valor: string
  readonly onCambio: (valor: string) => void
}

export function CampoCumple({ etiqueta, valor, onCambio }: CampoCumpleProps) {
  return (
    <Campo
      etiqueta={
        <span className="flex gap-2 text-pretty">
          <Cake aria-hidden className="mt-0.5 size-4 shrink-0" />
          {etiqueta}
        </span>
      }
    >
      <EntradaFecha
        pasada
        autoComplete="bday"
        max={new Date().toISOString().slice(0, 10)}
        valor={valor}
        onCambio={onCambio}
      />
    </Campo>
  )
}
