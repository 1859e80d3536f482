import { ChevronDown } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '@/ui/Button.tsx'
import { Celda, Fila } from '@/ui/Tabla.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface FilaDesplegableProps {
  /** What the row is about, for screen readers: "Mesa 4". */
  readonly nombre: string
  readonly desplegada: boolean
  readonly onDesplegar: () => void
  /** How many cells the row has, the one with the button included. */
  readonly columnas: number
  /** Wide tables show everything in the row itself, which then does not open. */
  readonly soloAngosta?: boolean
  /** Drawn below the row while it is open. */
  readonly detalle: ReactNode
  /** The cells behind the button. */
  readonly children: ReactNode
}

/** A row of a table that opens to show more; its first cell is the button that does so. */
export function FilaDesplegable({
  nombre,
  desplegada,
  onDesplegar,
  columnas,
  soloAngosta,
  detalle,
  children,
}: FilaDesplegableProps) {
  return (
    <>
      {/* The whole row is a larger target for the button at its start, which the keyboard reaches. */}
      <Fila onClick={onDesplegar} className={unirClases('cursor-pointer', soloAngosta && '@4xl:cursor-auto')}>
        <Celda className={unirClases('px-0 py-1 sm:pr-0 sm:pl-2', soloAngosta && '@4xl:hidden')}>
          <Button
            variant="ghost"
            size="icon"
            aria-expanded={desplegada}
            aria-label={`Detalle de ${nombre}`}
            onClick={(evento) => {
              evento.stopPropagation()
              onDesplegar()
            }}
          >
            <ChevronDown
              aria-hidden
              className={unirClases('transition-transform', desplegada && 'rotate-180')}
            />
          </Button>
        </Celda>
        {children}
      </Fila>
      {desplegada && (
        <tr className={unirClases('border-b last:border-0', soloAngosta && '@4xl:hidden')}>
          <td colSpan={columnas} className="bg-muted/40 p-3 sm:p-4">
            {detalle}
          </td>
        </tr>
      )}
    </>
  )
}
