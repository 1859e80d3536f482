import { AlertDialog } from 'radix-ui'
import { estilosBoton } from '@/ui/Button.tsx'
import type { Pregunta } from '@/ui/confirmar.tsx'
import { useRegresoDelFoco } from '@/ui/useRegresoDelFoco.ts'

interface DialogoConfirmacionProps {
  readonly pregunta: Pregunta
  readonly responder: (respuesta: boolean) => void
}

export function DialogoConfirmacion({ pregunta, responder }: DialogoConfirmacionProps) {
  const alCerrar = useRegresoDelFoco()
  return (
    <AlertDialog.Root open onOpenChange={(sigue) => !sigue && responder(false)}>
      <AlertDialog.Portal>
        <AlertDialog.Overlay className="fixed inset-0 z-60 bg-black/50 animate-aparecer" />
        <AlertDialog.Content
          onCloseAutoFocus={alCerrar}
          {...(pregunta.texto ? {} : { 'aria-describedby': undefined })}
          className="fixed top-1/2 left-1/2 z-60 w-[calc(100%-2rem)] max-w-sm -translate-x-1/2 -translate-y-1/2 rounded-2xl border bg-popover p-6 text-popover-foreground shadow-2xl outline-none animate-aparecer"
        >
          <AlertDialog.Title className="text-lg font-semibold text-balance">
            {pregunta.titulo}
          </AlertDialog.Title>
          {pregunta.texto && (
            <AlertDialog.Description className="mt-2 text-sm text-muted-foreground">
              {pregunta.texto}
            </AlertDialog.Description>
          )}
          <div className="mt-6 grid grid-cols-2 gap-2">
            <AlertDialog.Cancel className={estilosBoton({ variant: 'outline' })}>Cancelar</AlertDialog.Cancel>
            <AlertDialog.Action
              className={estilosBoton({ variant: pregunta.destructiva ? 'destructive' : 'default' })}
              onClick={() => responder(true)}
            >
              {pregunta.accion}
            </AlertDialog.Action>
          </div>
        </AlertDialog.Content>
      </AlertDialog.Portal>
    </AlertDialog.Root>
  )
}
