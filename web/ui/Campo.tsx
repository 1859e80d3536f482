import { CircleAlert } from 'lucide-react'
import { createContext, type ReactNode, use, useId } from 'react'
import { unirClases } from '@/ui/unirClases.ts'

interface LazosDeCampo {
  readonly id: string
  readonly 'aria-describedby': string | undefined
  readonly 'aria-invalid': true | undefined
}

const CampoActual = createContext<LazosDeCampo | null>(null)

/** The id and notes that tie a control to the field around it; nothing outside a field. */
export function useCampo(): LazosDeCampo | undefined {
  return use(CampoActual) ?? undefined
}

interface CampoProps {
  /** The control's id; one is made up where none is given. */
  readonly id?: string
  readonly etiqueta: ReactNode
  readonly ayuda?: ReactNode
  /** What is wrong and what to do; the typed text stays. */
  readonly error?: ReactNode
  /** A small link across from the label. The keyboard reaches it after the control. */
  readonly junto?: ReactNode
  readonly className?: string
  readonly children: ReactNode
}

/** A label, its control, and the note or error below it, tied together for screen readers. */
export function Campo({ id: propio, etiqueta, ayuda, error, junto, className, children }: CampoProps) {
  const hecho = useId()
  const id = propio ?? hecho
  const nota = error ?? ayuda
  return (
    <div className={unirClases('relative grid grid-cols-[minmax(0,1fr)] gap-1.5', className)}>
      <label htmlFor={id} className="text-sm font-medium">
        {etiqueta}
      </label>
      <CampoActual
        value={{
          id,
          'aria-describedby': nota ? `${id}-nota` : undefined,
          'aria-invalid': error ? true : undefined,
        }}
      >
        {children}
      </CampoActual>
      {nota && (
        <p
          id={`${id}-nota`}
          role={error ? 'alert' : undefined}
          className={unirClases('flex gap-1.5 text-sm', error ? 'text-destructive' : 'text-muted-foreground')}
        >
          {error && <CircleAlert className="mt-0.5 size-4 shrink-0" aria-hidden />}
          <span>{nota}</span>
        </p>
      )}
      {junto && (
        <div className="absolute -top-3 right-0 flex h-11 items-center text-sm max-[17rem]:static">
          {junto}
        </div>
      )}
    </div>
  )
}
