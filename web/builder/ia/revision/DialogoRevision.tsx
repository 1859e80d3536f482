/*
 * Frames the review in a full-window dialog, with a header to close, switch between site and menu,
 * see whether changes are kept, and publish. It holds no state: the parent picks `parte`, passes
 * the matching content as children and acts on the callbacks.
 */
import { X } from 'lucide-react'
import { Dialog } from 'radix-ui'
import type { ReactNode } from 'react'
import type { EstadoGuardado } from '@/builder/guardado/GuardadoEnCadena.ts'
import { PantallaCompleta } from '@/builder/marco/PantallaCompleta.tsx'
import { Button } from '@/ui/Button.tsx'

type Parte = 'revisar' | 'menu'

interface DialogoRevisionProps {
  readonly parte: Parte
  readonly onParte: (parte: Parte) => void
  /**
   * Changes only the status text and its look; the buttons do not depend on it.
   */
  readonly guardado: EstadoGuardado
  readonly publicando: boolean
  readonly onPublicar: () => void
  readonly onCerrar: () => void
  readonly children: ReactNode
}

/**
 * The ids have to be values of `Parte`, since a press hands them to `onParte`.
 */
const PARTES = [
  ['revisar', 'Tu sitio'],
  ['menu', 'Tu menú'],
] as const
/**
 * Waiting to save and saving read the same, so the text does not flicker between them. The
 * `Record` type demands a text for each state.
 */
const GUARDADO: Readonly<Record<EstadoGuardado, string>> = {
  pendiente: 'Guardando…',
  guardando: 'Guardando…',
  error: 'No se guardaron tus cambios',
  listo: 'Cambios guardados',
}

/** The whole window for what the generator has made: the site and the menu. */
export function DialogoRevision({
  parte,
  onParte,
  guardado,
  publicando,
  onPublicar,
  onCerrar,
  children,
}: DialogoRevisionProps) {
  // The hidden title gives the dialog its accessible name, and Radix needs it inside a dialog
  // root, which `PantallaCompleta` has to provide. The highlight of the chosen tab hangs on
  // `aria-current`, so dropping that attribute would lose the look as well.
  return (
    <PantallaCompleta
      onCerrar={onCerrar}
      cabecera={
        <header className="flex min-h-14 shrink-0 flex-wrap items-center gap-x-2 border-b bg-card px-2 py-1.5 sm:px-3">
          <Dialog.Title className="sr-only">Revisar tu sitio</Dialog.Title>
          <Button variant="ghost" onClick={onCerrar} className="px-3">
            <X aria-hidden />
            <span className="max-sm:sr-only">Cerrar</span>
          </Button>
          <nav aria-label="Qué revisar" className="flex gap-1 rounded-xl bg-muted p-1">
            {PARTES.map(([id, titulo]) => (
              <button
                key={id}
                type="button"
                aria-current={id === parte ? 'page' : undefined}
                onClick={() => onParte(id)}
                className="min-h-9 rounded-lg px-3 text-sm font-medium text-muted-foreground hover:text-foreground aria-[current]:bg-card aria-[current]:text-foreground aria-[current]:shadow-sm dark:aria-[current]:bg-foreground/18"
              >
                {titulo}
              </button>
            ))}
          </nav>
          <p
            role="status"
            // A phone has no room for it beside the buttons, and must not hide that work is not kept.
            className={`ml-auto text-sm ${guardado === 'error' ? 'text-destructive max-md:order-last max-md:w-full max-md:px-2 max-md:pb-1' : 'text-muted-foreground max-md:sr-only'}`}
          >
            {GUARDADO[guardado]}
          </p>
          <Button ocupado={publicando} onClick={onPublicar} className="max-md:ml-auto">
            Publicar
          </Button>
        </header>
      }
    >
      {children}
    </PantallaCompleta>
  )
}
