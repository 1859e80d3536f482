/*
 * A labelled switch with optional help and, while it is on, further controls indented below it.
 * The value belongs to the caller; this component keeps none of its own.
 */
import { type ReactNode, useId } from 'react'
import { Interruptor } from '@/ui/Interruptor.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface InterruptorConDetalleProps {
  readonly etiqueta: string
  /**
   * A false or empty value draws no paragraph and also leaves out aria-describedby, which would
   * otherwise point at nothing.
   */
  readonly ayuda?: ReactNode
  readonly valor: boolean
  readonly onCambio: (valor: boolean) => void
  /** Belongs to the switch above it. */
  readonly chico?: boolean
  /** What can be chosen further while it is on. */
  readonly children?: ReactNode
}

export function InterruptorConDetalle({
  etiqueta,
  ayuda,
  valor,
  onCambio,
  chico,
  children,
}: InterruptorConDetalleProps) {
  // Joins label, switch and help; nested switches each get their own id, so they do not clash.
  const id = useId()
  // The children are removed while the switch is off, so their settings must live with the caller
  // to survive.
  return (
    <div className="grid gap-2">
      <div className="flex min-h-11 items-center justify-between gap-4">
        <div className="min-w-0">
          <label
            htmlFor={id}
            className={unirClases('block text-sm', chico ? 'text-muted-foreground' : 'font-medium')}
          >
            {etiqueta}
          </label>
          {ayuda && (
            <p id={`${id}-ayuda`} className="text-sm text-pretty text-muted-foreground">
              {ayuda}
            </p>
          )}
        </div>
        <Interruptor
          id={id}
          valor={valor}
          onCambio={onCambio}
          {...(ayuda && { 'aria-describedby': `${id}-ayuda` })}
        />
      </div>
      {valor && children && <div className="border-l-2 pl-4">{children}</div>}
    </div>
  )
}
