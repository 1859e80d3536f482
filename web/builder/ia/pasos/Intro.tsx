/*
 * Welcomes the owner with what the assistant does and a single button to begin. It keeps no state:
 * the parent starts the work in `onEmpezar` and tells through `creando` that it is under way.
 */
import { Eye, Sparkles, Upload, WandSparkles } from 'lucide-react'
import { Button } from '@/ui/Button.tsx'

/**
 * `as const` keeps each entry a pair of icon and text, so that the icon can be rendered as a
 * component. The text is also the list key and must stay unique.
 */
const PARTES = [
  [Upload, 'Sube tus archivos'],
  [WandSparkles, 'La IA propone'],
  [Eye, 'Tú decides y publicas'],
] as const

interface IntroProps {
  /**
   * Shows the button as busy while the start is being handled.
   */
  readonly creando: boolean
  readonly onEmpezar: () => void
}

export function Intro({ creando, onEmpezar }: IntroProps) {
  return (
    <div className="mx-auto grid max-w-xl justify-items-center gap-6 py-6 text-center">
      <span className="grid size-14 place-items-center rounded-2xl bg-primary text-primary-foreground">
        <Sparkles aria-hidden className="size-7" />
      </span>
      <div className="grid gap-2">
        <h2 className="font-display text-2xl font-semibold text-balance">
          Tu sitio, armado con IA en minutos
        </h2>
        <p className="text-pretty text-muted-foreground">
          Sube tu logo, fotos del lugar y tu menú. Respondes cinco preguntas y la IA te propone el estilo, los
          textos y las secciones. Revisas todo con una vista previa y publicas cuando te guste.
        </p>
      </div>
      <ol className="grid w-full gap-2 text-sm sm:grid-cols-3">
        {PARTES.map(([Icono, texto]) => (
          <li key={texto} className="flex items-center gap-2.5 rounded-xl border p-3 sm:flex-col">
            <Icono aria-hidden className="size-5 text-enfasis" />
            {texto}
          </li>
        ))}
      </ol>
      <Button size="lg" ocupado={creando} onClick={onEmpezar} className="max-sm:w-full">
        Empezar
      </Button>
    </div>
  )
}
