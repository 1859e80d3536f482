import { AlertDialog } from 'radix-ui'
import { useSyncExternalStore } from 'react'
import { estilosBoton } from '@/ui/Button.tsx'

interface Pregunta {
  readonly titulo: string
  readonly texto?: string
  /** What the button that goes on says: the deed itself ("Eliminar"), never "Aceptar". */
  readonly accion: string
  readonly destructiva?: boolean
}

interface PreguntaAbierta extends Pregunta {
  readonly responder: (respuesta: boolean) => void
}

let abierta: PreguntaAbierta | null = null
const oyentes = new Set<() => void>()

function cambiar(siguiente: PreguntaAbierta | null): void {
  abierta = siguiente
  for (const oyente of oyentes) oyente()
}

/** Asks before something that cannot be taken back. Closing the question is a no. */
export function confirmar(pregunta: Pregunta): Promise<boolean> {
  abierta?.responder(false)
  return new Promise((resolver) => {
    cambiar({
      ...pregunta,
      responder(respuesta) {
        cambiar(null)
        resolver(respuesta)
      },
    })
  })
}

/** Shows what `confirmar` asks; stands once, at the root. */
export function AnfitrionConfirmacion() {
  const pregunta = useSyncExternalStore(
    (oyente) => {
      oyentes.add(oyente)
      return () => oyentes.delete(oyente)
    },
    () => abierta,
  )
  return (
    <AlertDialog.Root open={pregunta !== null} onOpenChange={(sigue) => !sigue && pregunta?.responder(false)}>
      {pregunta && (
        <AlertDialog.Portal>
          <AlertDialog.Overlay className="fixed inset-0 z-60 bg-black/50 animate-aparecer" />
          <AlertDialog.Content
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
              <AlertDialog.Cancel className={estilosBoton({ variant: 'outline' })}>
                Cancelar
              </AlertDialog.Cancel>
              <AlertDialog.Action
                className={estilosBoton({ variant: pregunta.destructiva ? 'destructive' : 'default' })}
                onClick={() => pregunta.responder(true)}
              >
                {pregunta.accion}
              </AlertDialog.Action>
            </div>
          </AlertDialog.Content>
        </AlertDialog.Portal>
      )}
    </AlertDialog.Root>
  )
}
