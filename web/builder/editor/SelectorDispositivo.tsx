/*
 * Names the devices of the preview, gives their widths and offers the choice between them.
 */
import { Monitor, Smartphone, Tablet } from 'lucide-react'
import { GrupoOpciones } from '@/builder/controles/GrupoOpciones.tsx'

/**
 * Keys the widths here and the frames in `VistaPreviaDispositivo`; a new device fails the type
 * check until both have an entry.
 */
export type Dispositivo = 'escritorio' | 'tableta' | 'celular'

/** Width in pixels of the windows that people see the site in. */
export const ANCHOS_DISPOSITIVO: Readonly<Record<Dispositivo, number>> = {
  escritorio: 1280,
  tableta: 820,
  celular: 390,
}

/**
 * `as const` keeps each `valor` a literal, not just a string. Unlike the widths, a device
 * forgotten here goes unnoticed by the types and simply cannot be chosen.
 */
const OPCIONES = [
  { valor: 'escritorio', nombre: 'Computadora', contenido: <Monitor aria-hidden className="size-5" /> },
  { valor: 'tableta', nombre: 'Tableta', contenido: <Tablet aria-hidden className="size-5" /> },
  { valor: 'celular', nombre: 'Celular', contenido: <Smartphone aria-hidden className="size-5" /> },
] as const

interface SelectorDispositivoProps {
  readonly valor: Dispositivo
  readonly onCambio: (dispositivo: Dispositivo) => void
}

/**
 * Holds no state of its own: the choice lives in `EditorVisual`, which may override it on a phone.
 */
export function SelectorDispositivo({ valor, onCambio }: SelectorDispositivoProps) {
  return (
    <GrupoOpciones
      etiqueta="Dispositivo"
      valor={valor}
      onCambio={onCambio}
      opciones={OPCIONES}
      className="flex rounded-lg border max-md:hidden"
      claseOpcion="grid size-11 place-items-center rounded-lg text-muted-foreground hover:text-foreground data-[state=checked]:bg-accent data-[state=checked]:text-foreground"
    />
  )
}
