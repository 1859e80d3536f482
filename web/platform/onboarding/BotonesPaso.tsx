import { Button } from '@/ui/Button.tsx'

interface BotonesPasoProps {
  readonly guardando: boolean
  readonly onSaltar: () => void
  readonly etiqueta?: string
}

/** The foot of a step's form: its submit button, and the way past it. */
export function BotonesPaso({ guardando, onSaltar, etiqueta = 'Guardar y continuar' }: BotonesPasoProps) {
  return (
    <div className="flex items-center justify-between gap-3 border-t pt-5">
      <Button variant="ghost" onClick={onSaltar}>
        Saltar
      </Button>
      <Button type="submit" ocupado={guardando} className="min-w-0 max-sm:flex-1">
        {etiqueta}
      </Button>
    </div>
  )
}
