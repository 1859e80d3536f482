import { useSyncExternalStore } from 'react'
import { Oyentes } from '@/ui/Oyentes.ts'

interface RenglonConAccion {
  readonly texto: string
  /** What can be done about it instead: the question is a no then. */
  readonly accion: { readonly texto: string; readonly alPulsar: () => void }
}

export interface Pregunta {
  readonly titulo: string
  readonly texto?: string
  /** What the deed is done to, where that is more than the title names. */
  readonly lista?: readonly (string | RenglonConAccion)[]
  /**
   * What the button that goes on says: the deed itself ("Eliminar"), never "Aceptar". Without it there is no such button:
   * the deed is not possible, and the text says why.
   */
  readonly accion?: string
  /** What the other button says where "Cancelar" could be read as the deed. */
  readonly regreso?: string
  readonly destructiva?: boolean
}

interface PreguntaAbierta {
  readonly pregunta: Pregunta
  readonly responder: (respuesta: boolean) => void
  readonly Dialogo: typeof import('@/ui/DialogoConfirmacion.tsx').DialogoConfirmacion
}

let abierta: PreguntaAbierta | null = null
const oyentes = new Oyentes()

function cambiar(siguiente: PreguntaAbierta | null): void {
  abierta = siguiente
  oyentes.avisar()
}

/** Asks before something that cannot be taken back. Closing the question is a no. */
export async function confirmar(pregunta: Pregunta): Promise<boolean> {
  // Most pages never ask, so the dialog comes with the first question; without network the browser asks instead.
  const modulo = await import('@/ui/DialogoConfirmacion.tsx').catch(() => null)
  if (!modulo) return window.confirm(comoTexto(pregunta)) && pregunta.accion !== undefined
  abierta?.responder(false)
  return new Promise((resolver) => {
    cambiar({
      pregunta,
      Dialogo: modulo.DialogoConfirmacion,
      responder(respuesta) {
        cambiar(null)
        resolver(respuesta)
      },
    })
  })
}

function comoTexto({ titulo, texto, lista }: Pregunta): string {
  const renglones = lista?.map((uno) => (typeof uno === 'string' ? uno : uno.texto))
  return [titulo, texto, renglones?.join('\n')].filter(Boolean).join('\n\n')
}

/** Shows what `confirmar` asks; stands once, at the root. */
export function AnfitrionConfirmacion() {
  const pregunta = useSyncExternalStore(oyentes.suscribir, () => abierta)
  return pregunta && <pregunta.Dialogo pregunta={pregunta.pregunta} responder={pregunta.responder} />
}
