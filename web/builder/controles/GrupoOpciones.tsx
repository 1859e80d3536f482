import { RadioGroup } from 'radix-ui'
import type { ReactNode } from 'react'
import { unirClases } from '@/ui/unirClases.ts'

interface GrupoOpcionesProps<Valor extends string> {
  /** What is being chosen, for screen readers. */
  readonly etiqueta: string
  readonly valor: Valor | undefined
  readonly onCambio: (valor: Valor) => void
  readonly opciones: readonly {
    readonly valor: Valor
    /** What a screen reader says, where the content alone does not tell. */
    readonly nombre?: string
    readonly contenido: ReactNode
  }[]
  readonly className?: string
  readonly claseOpcion?: string
}

/** One choice of a few that are shown whole: cards, pictures, pictograms. The arrow keys lead from one to the next. */
export function GrupoOpciones<Valor extends string>({
  etiqueta,
  valor,
  onCambio,
  opciones,
  className,
  claseOpcion,
}: GrupoOpcionesProps<Valor>) {
  return (
    <RadioGroup.Root
      aria-label={etiqueta}
      value={valor ?? ''}
      onValueChange={(elegido) => {
        const opcion = opciones.find((una) => una.valor === elegido)
        if (opcion) onCambio(opcion.valor)
      }}
      className={className}
    >
      {opciones.map((opcion) => (
        <RadioGroup.Item
          key={opcion.valor}
          value={opcion.valor}
          aria-label={opcion.nombre}
          title={opcion.nombre}
          className={unirClases('min-h-11 text-left text-sm select-none', claseOpcion)}
        >
          {opcion.contenido}
        </RadioGroup.Item>
      ))}
    </RadioGroup.Root>
  )
}
