import { Button } from '@/ui/Button.tsx'

interface SelectorVideoFondoProps {
  readonly valor: string | undefined
  /** Nothing removes the video. It may be called long after a file was chosen. */
  readonly onElegir: (url: string | undefined) => void
}

/** The video that plays behind a section. */
export function SelectorVideoFondo({ valor, onElegir }: SelectorVideoFondoProps) {
  return (
    <div className="grid gap-2 rounded-xl border p-3 text-sm text-muted-foreground">
      <p>Estamos preparando los videos de fondo. Mientras tanto, usa una foto o un color.</p>
      {valor && (
        <Button variant="outline" onClick={() => onElegir(undefined)}>
          Quitar
        </Button>
      )}
    </div>
  )
}
