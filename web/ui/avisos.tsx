import { useEffect, useSyncExternalStore } from 'react'
import { createPortal } from 'react-dom'
import { Oyentes } from '@/ui/Oyentes.ts'

interface OpcionesDeAviso {
  readonly descripcion?: string
  /** What the message is true of, in place of a description. While it stands, more of the same are added to it. */
  readonly lista?: readonly string[]
  readonly accion?: { readonly texto: string; readonly alPulsar: () => void }
  /** How long the message stays; for those that have to be read twice. */
  readonly duracionMs?: number
  /** What the message is about: a later one about the same takes its place. */
  readonly sobre?: string
  /**
   * For a screen on the wall: letters that can be read from some metres away, at the foot, because the oldest work stands on
   * top.
   */
  readonly grande?: boolean
}

/**
 * Short messages about what has just happened. A success is noticed, and gives way to the next one; an error is read. One
 * that answers a press at once ("Escribe el nombre") asks for something else first, and goes as soon as that is begun. What
 * went wrong with a form is over once it is sent again. Taps go through them, except on their buttons.
 */
export const avisar = {
  exito: (titulo: string, mas?: OpcionesDeAviso) => void mostrar('success', titulo, mas),
  error: (titulo: string, mas?: OpcionesDeAviso) => void mostrar('error', titulo, mas),
  alerta: (titulo: string, mas?: OpcionesDeAviso) => void mostrar('warning', titulo, mas),
  nota: (titulo: string, mas?: OpcionesDeAviso) => void mostrar('message', titulo, mas),
  /** Takes away what was said about something, once somebody looks into it. */
  retirar: (sobre: string): void => abiertos.get(sobre)?.retirar(),
}

const DURACION_MS = { success: 2_000, message: 4_000, error: 8_000, warning: 8_000 }
/** What stays no longer needs no button to close it. */
const BREVE_MS = 4_000
type Tipo = keyof typeof DURACION_MS

/** True while the page answers what somebody has just pressed or typed. */
let respondiendo = false
/** The form that was sent last. */
let enviada: EventTarget | null = null
/** The messages that stand until the next press or letter, or until this form is sent again. */
const respuestas = new Map<() => void, EventTarget | null>()

function alActuar({ type, target }: Event): void {
  if (type === 'submit') {
    enviada = target
    for (const [retirar, forma] of respuestas) if (forma === target) retirar()
  }
  // One press is told several times: as a click, again on the label's field, and as the form that it sends.
  if (respondiendo) return
  respondiendo = true
  setTimeout(() => {
    respondiendo = false
  })
  for (const [retirar, forma] of respuestas) if (forma === null) retirar()
}

type Modulo = typeof import('@/ui/ListaAvisos.tsx')

let modulo: Modulo | null = null
const oyentes = new Oyentes()

/** Fetches the list beforehand, for pages that have something to say when there is no network to fetch it by. */
export async function prepararAvisos(): Promise<void> {
  modulo ??= await import('@/ui/ListaAvisos.tsx').catch(() => null)
}

async function mostrar(
  tipo: Tipo,
  titulo: string,
  { descripcion, lista = [], accion, duracionMs, sobre, grande }: OpcionesDeAviso = {},
): Promise<void> {
  const pideAlgo = respondiendo && (tipo === 'error' || tipo === 'warning') && !accion && !duracionMs
  const deForma = tipo === 'error' && !accion && enviada
  // Most visitors never see a message, so the list comes with the first one; without network the browser tells it.
  await prepararAvisos()
  if (!modulo) return window.alert([titulo, descripcion, ...lista].filter(Boolean).join('\n\n'))
  oyentes.avisar()
  const breve = (tipo === 'success' || tipo === 'message') && !accion && (duracionMs ?? 0) <= BREVE_MS
  const clase = sobre ?? (lista.length > 0 ? titulo : breve ? tipo : `${titulo} ${descripcion}`)
  const anterior = abiertos.get(clase)
  const todos = [...new Set([...(anterior?.lista ?? []), ...lista])]
  anterior?.retirar()
  const id = modulo.toast[tipo](titulo, {
    description: todos.join(', ') || descripcion,
    duration: Number.POSITIVE_INFINITY,
    closeButton: !breve,
    ...(grande && {
      position: 'bottom-center',
      classNames: { title: '!text-xl', description: '!text-lg/snug' },
    }),
    ...(accion && { action: { label: accion.texto, onClick: accion.alPulsar } }),
  })
  const retirar = retirarTras(duracionMs ?? DURACION_MS[tipo], () => {
    if (abiertos.get(clase)?.retirar === retirar) abiertos.delete(clase)
    respuestas.delete(retirar)
    modulo?.toast.dismiss(id)
  })
  abiertos.set(clase, { retirar, lista: todos })
  if (pideAlgo) respuestas.set(retirar, null)
  else if (deForma) respuestas.set(retirar, deForma)
}

interface Abierto {
  readonly retirar: () => void
  readonly lista: readonly string[]
}

/** The last message of each kind, for as long as it stands. */
const abiertos = new Map<string, Abierto>()

/**
 * Takes a message away after this time. Not left to the library, whose clock stands still as long as a pointer rests
 * where a message happens to appear.
 */
function retirarTras(ms: number, retirar: () => void): () => void {
  if (ms === Number.POSITIVE_INFINITY) return retirar
  // In a hidden window nobody reads the message, so it stays.
  const alCabo = () => {
    if (document.hidden) reloj = setTimeout(alCabo, ms)
    else retirar()
  }
  let reloj = setTimeout(alCabo, ms)
  return () => {
    clearTimeout(reloj)
    retirar()
  }
}

/** Shows the messages; stands once, at the root. */
export function AnfitrionAvisos() {
  const llegado = useSyncExternalStore(oyentes.suscribir, () => modulo)
  useEffect(() => {
    const fin = new AbortController()
    const enCaptura = { capture: true, signal: fin.signal }
    for (const tipo of ['click', 'submit', 'input']) {
      window.addEventListener(tipo, alActuar, enCaptura)
    }
    // Closes the dialog that the message spoke of.
    window.addEventListener('keydown', (tecla) => tecla.key === 'Escape' && alActuar(tecla), enCaptura)
    return () => fin.abort()
  }, [])
  // Drawn beside the page and not in it: an open dialog hides the page from screen readers, and would hide the messages
  // too. It stands there empty from the start, because they only read what changes in a place that they know.
  return createPortal(<div aria-live="polite">{llegado && <llegado.ListaAvisos />}</div>, document.body)
}
