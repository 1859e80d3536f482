/*
 * Turns short pairs of value and text into the options of GrupoOpciones, which does the choosing.
 * No state is kept here: the mark moves once the caller passes the new value back in.
 */
import { GrupoOpciones } from '@/builder/controles/GrupoOpciones.tsx'

interface ControlSegmentadoProps<Valor extends string> {
  readonly valor: Valor
  readonly opciones: readonly { readonly v: Valor; readonly t: string }[]
  readonly onCambiar: (valor: Valor) => void
  /** What is being chosen, for screen readers. */
  readonly etiqueta: string
}

/** A choice between a few ways, in columns of the same width. */
export function ControlSegmentado<Valor extends string>({
  valor,
  opciones,
  onCambiar,
  etiqueta,
}: ControlSegmentadoProps<Valor>) {
  // The grid gives each option one column of equal share, so three options take a third each, all
  // in a single row.
  return (
    <GrupoOpciones
      etiqueta={etiqueta}
      valor={valor}
      onCambio={onCambiar}
      opciones={opciones.map(({ v, t }) => ({ valor: v, contenido: t }))}
      className="grid auto-cols-fr grid-flow-col gap-1 rounded-xl bg-muted p-1"
      claseOpcion="rounded-lg px-1.5 py-1 text-center leading-tight font-medium text-balance text-muted-foreground hover:text-foreground data-[state=checked]:bg-card data-[state=checked]:text-foreground data-[state=checked]:shadow-sm dark:data-[state=checked]:bg-foreground/18"
    />
  )
}
