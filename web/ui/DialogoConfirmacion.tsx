/*
 * Puts a `Pregunta` before the user as an alert dialog and hands the answer to `responder`.
 * Confirming answers true; cancelling, Escape, the phone's back button and an action inside the
 * list answer false. The dialog is open for as long as it is drawn, so whoever draws it has to
 * take it away once there is an answer.
 */
import { TriangleAlert } from 'lucide-react'
import { AlertDialog } from 'radix-ui'
import type { Pregunta } from '@/ui/confirmar.tsx'
import { estilosBoton } from '@/ui/estilosBoton.ts'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { unirClases } from '@/ui/unirClases.ts'
import { useCerrarConAtras } from '@/ui/useCerrarConAtras.ts'
import { useRegresoDelFoco } from '@/ui/useRegresoDelFoco.ts'

interface DialogoConfirmacionProps {
  readonly pregunta: Pregunta
  /**
   * May be called twice for one press, so the first answer has to count. Radix closes the dialog
   * after the handler of its action button has run: confirming gives `responder(true)`, then
   * `responder(false)` through `onOpenChange`.
   */
  readonly responder: (respuesta: boolean) => void
}

/**
 * Without `pregunta.accion` there is nothing to confirm: a single button remains, across the full
 * width, and it answers false like the rest. `destructiva` changes the looks alone, not the
 * answers.
 */
export function DialogoConfirmacion({ pregunta, responder }: DialogoConfirmacionProps) {
  const alCerrar = useRegresoDelFoco()
  // Radix knows the Escape key but not the phone's back button, which therefore needs its own way
  // to the same answer.
  useCerrarConAtras(() => responder(false))
  return (
    <AlertDialog.Root open onOpenChange={(sigue) => !sigue && responder(false)}>
      <AlertDialog.Portal>
        <AlertDialog.Overlay className="fixed inset-0 z-60 bg-black/50 animate-aparecer" />
        <AlertDialog.Content
          onCloseAutoFocus={alCerrar}
          {...(pregunta.texto ? {} : { 'aria-describedby': undefined })}
          className="fixed top-1/2 left-1/2 z-60 w-[calc(100%-2rem)] max-w-sm -translate-x-1/2 -translate-y-1/2 rounded-2xl border bg-popover p-6 text-popover-foreground shadow-2xl outline-none animate-aparecer"
        >
          {pregunta.destructiva && (
            <span className="mb-4 grid size-11 place-items-center rounded-full bg-destructive/12 text-destructive">
              <TriangleAlert className="size-5" aria-hidden />
            </span>
          )}
          <AlertDialog.Title className="text-lg font-semibold text-balance">
            {pregunta.titulo}
          </AlertDialog.Title>
          {pregunta.texto && (
            <AlertDialog.Description className="mt-2 text-sm text-muted-foreground">
              {pregunta.texto}
            </AlertDialog.Description>
          )}
          {pregunta.lista && (
            <ul
              ref={(lista) => mostrarQueSigue(lista)}
              className="mt-3 max-h-[30dvh] divide-y overflow-y-auto rounded-lg bg-muted px-3 py-1 text-sm"
            >
              {pregunta.lista.map((renglon, i) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes, and two of its lines may read alike
                <li key={i} className="py-1.5 text-pretty">
                  {typeof renglon === 'string' ? (
                    renglon
                  ) : (
                    <>
                      {renglon.texto}
                      <button
                        type="button"
                        className="block min-h-11 text-left font-medium text-primary underline underline-offset-4"
                        onClick={() => {
                          // This is a plain button, which would not close the dialog by itself.
                          // The question is settled with false first, so that the line's own
                          // action starts with an answer already given and may open something
                          // else.
                          responder(false)
                          renglon.accion.alPulsar()
                        }}
                      >
                        {renglon.accion.texto}
                      </button>
                    </>
                  )}
                </li>
              ))}
            </ul>
          )}
          <div className={unirClases('mt-6 grid gap-2', pregunta.accion && 'grid-cols-2')}>
            <AlertDialog.Cancel className={estilosBoton({ variant: 'outline' })}>
              {pregunta.regreso ?? 'Cancelar'}
            </AlertDialog.Cancel>
            {pregunta.accion && (
              <AlertDialog.Action
                className={estilosBoton({ variant: pregunta.destructiva ? 'destructive' : 'default' })}
                onClick={() => responder(true)}
              >
                {pregunta.accion}
              </AlertDialog.Action>
            )}
          </div>
        </AlertDialog.Content>
      </AlertDialog.Portal>
    </AlertDialog.Root>
  )
}
