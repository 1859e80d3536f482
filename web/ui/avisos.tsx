import { useSyncExternalStore } from 'react'
import { createPortal } from 'react-dom'

interface OpcionesDeAviso {
  readonly descripcion?: string
  readonly accion?: { readonly texto: string; readonly alPulsar: () => void }
  /** For what has to be read twice. */
  readonly duracionMs?: number
  /** What it is about: a later message about the same takes its place. */
  readonly sobre?: string
  /** Legible from some metres away. */
  readonly grande?: boolean
}

/** Short messages about what has just happened. Errors stay longer: they are read, not noticed. */
export const avisar = {
  exito: (titulo: string, mas?: OpcionesDeAviso) => void mostrar('success', titulo, mas),
  error: (titulo: string, mas?: OpcionesDeAviso) => void mostrar('error', titulo, mas, 8_000),
  alerta: (titulo: string, mas?: OpcionesDeAviso) => void mostrar('warning', titulo, mas, 8_000),
  nota: (titulo: string, mas?: OpcionesDeAviso) => void mostrar('message', titulo, mas),
}

type Modulo = typeof import('@/ui/ListaAvisos.tsx')

let modulo: Modulo | null = null
const oyentes = new Set<() => void>()

async function mostrar(
  tipo: 'success' | 'error' | 'warning' | 'message',
  titulo: string,
  { descripcion, accion, duracionMs, sobre, grande }: OpcionesDeAviso = {},
  porOmision?: number,
): Promise<void> {
  // Most visitors never see a message, so the list comes with the first one; without network the browser tells it.
  modulo ??= await import('@/ui/ListaAvisos.tsx').catch(() => null)
  if (!modulo) return window.alert([titulo, descripcion].filter(Boolean).join('\n\n'))
  for (const oyente of oyentes) oyente()
  const duration = duracionMs ?? porOmision
  modulo.toast[tipo](titulo, {
    description: descripcion,
    ...(duration && { duration }),
    ...(sobre && { id: sobre }),
    ...(grande && { classNames: { title: '!text-xl', description: '!text-lg/snug' } }),
    ...(accion && { action: { label: accion.texto, onClick: accion.alPulsar } }),
  })
}

/** Shows the messages; stands once, at the root. */
export function AnfitrionAvisos() {
  const llegado = useSyncExternalStore(
    (oyente) => {
      oyentes.add(oyente)
      return () => oyentes.delete(oyente)
    },
    () => modulo,
  )
  // Beside the page: an open dialog hides the page itself from screen readers, and its messages with it.
  return llegado && createPortal(<llegado.ListaAvisos />, document.body)
}
