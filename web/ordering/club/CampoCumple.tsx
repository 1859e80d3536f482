import { Cake } from 'lucide-react'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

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
      <Entrada
        type="date"
        autoComplete="bday"
        max={new Date().toISOString().slice(0, 10)}
        value={valor}
        onChange={({ target }) => onCambio(target.value)}
      />
    </Campo>
  )
}
