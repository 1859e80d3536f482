/*
 * Shows a category's name as a button and swaps it for a text field while it is being edited. One
 * state drives both: null means not editing, and a string is the text typed so far. Leaving the
 * field hands that text to `onRenombrar`, and the button then shows whatever name the parent
 * passes back.
 */
import { Pencil } from 'lucide-react'
import { useState } from 'react'
import { LARGOS } from '@/menu/importar/FilaMenuCsv.ts'
import { Button } from '@/ui/Button.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

interface NombreCategoriaProps {
  readonly nombre: string
  readonly onRenombrar: (nombre: string) => void
}

/** A category's name, which a press makes a field. */
export function NombreCategoria({ nombre, onRenombrar }: NombreCategoriaProps) {
  const [escrito, setEscrito] = useState<string | null>(null)
  if (escrito === null) {
    return (
      <Button variant="ghost" className="-ml-2 min-w-0 px-2 text-base" onClick={() => setEscrito(nombre)}>
        <span className="truncate">{nombre}</span>
        <Pencil aria-hidden className="text-muted-foreground" />
        <span className="sr-only">(renombrar)</span>
      </Button>
    )
  }
  return (
    <Entrada
      aria-label="Nombre de la categoría"
      autoFocus
      maxLength={LARGOS.category}
      value={escrito}
      className="max-w-72"
      onChange={({ target }) => setEscrito(target.value)}
      onBlur={() => {
        onRenombrar(escrito)
        setEscrito(null)
      }}
      onKeyDown={(evento) => {
        // Enter only takes the focus away, so that the rename runs in `onBlur` alone and not
        // twice.
        if (evento.key === 'Enter') evento.currentTarget.blur()
        if (evento.key !== 'Escape') return
        // Otherwise the dialog around it would close too.
        evento.stopPropagation()
        // Drops the typed text without calling `onRenombrar`.
        setEscrito(null)
      }}
    />
  )
}
