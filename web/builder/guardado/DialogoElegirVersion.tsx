/*
 * Asks which version to keep when a site was saved elsewhere during editing. It decides nothing
 * itself: the answer goes to onElegir as 'propio' or 'ajeno', and the parent opens and closes the
 * dialog through abierto.
 */
import type { ReactNode } from 'react'
import { Button } from '@/ui/Button.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface DialogoElegirVersionProps {
  readonly abierto: boolean
  /**
   * Called when the dialog is dismissed without an answer, so neither version has been chosen yet.
   */
  readonly onPosponer: () => void
  readonly onElegir: (cual: 'propio' | 'ajeno') => Promise<void>
  readonly children?: ReactNode
}

/** Asks with which of two people's versions of a site to go on, before one is written over the other. */
export function DialogoElegirVersion({ abierto, onPosponer, onElegir, children }: DialogoElegirVersionProps) {
  // One task serves both buttons, so both show as busy whichever was pressed.
  const [ocupado, elegir] = useTarea(onElegir)

  return (
    <Dialogo
      abierto={abierto}
      onCambio={onPosponer}
      firme
      titulo="Alguien más cambió el sitio"
      descripcion="Mientras editabas se guardó otra versión, desde otra pestaña o por otra persona. ¿Con cuál sigues?"
      pie={
        <>
          <Button variant="outline" ocupado={ocupado} onClick={() => void elegir('ajeno')}>
            Ver la otra versión
          </Button>
          <Button ocupado={ocupado} onClick={() => void elegir('propio')}>
            Seguir con la mía
          </Button>
        </>
      }
    >
      {children}
    </Dialogo>
  )
}
