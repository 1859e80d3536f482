/*
 * Asks for the protein and a kitchen note of one product before it joins a promotion. Both are
 * kept in local state and are handed over together on submit: the note as one line of text that
 * begins with the protein's name, the protein itself as data. A product with proteins cannot be
 * submitted until one is chosen.
 */
import { useState } from 'react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import type { ProductoCatalogo } from '@/pos/catalogo/ProductoCatalogo.ts'
import type { HechoCon } from '@/pos/ticket/repartirPromocion.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'

interface DialogoProductoPromocionProps {
  readonly producto: ProductoCatalogo
  /** Whether the dish counts with its price; a promotion at a fixed price costs the same with all of them. */
  readonly conPrecio: boolean
  /**
   * The text joins what there is: a protein "Pollo" and a note "sin cebolla" give "Pollo · sin
   * cebolla", and with neither it is empty. Without a protein the second argument is an empty
   * object.
   */
  readonly onAgregar: (nota: string, hecho: HechoCon) => void
  readonly onCerrar: () => void
}

/** How the chosen product is to be made: its protein, and what the kitchen should know. */
export function DialogoProductoPromocion({
  producto,
  conPrecio,
  onAgregar,
  onCerrar,
}: DialogoProductoPromocionProps) {
  // A product without a list of proteins is treated like one with an empty list: no buttons, and
  // nothing required.
  const proteinas = producto.proteins ?? []
  // A single protein is chosen beforehand, since there is nothing to decide. With two or more none
  // is, so that the cashier has to pick. The initial value is read at mounting, so another product
  // needs a new mount.
  const [elegida, setElegida] = useState(proteinas.length === 1 ? proteinas[0] : undefined)
  const [nota, setNota] = useState('')
  // With no proteins this is false, with one it is false from the start, and with three it stays
  // true until a button is pressed.
  const falta = proteinas.length > 0 && !elegida

  return (
    <DialogoFormulario
      titulo={producto.name}
      accion={falta ? 'Elige proteína' : 'Agregar'}
      disabled={falta}
      onEnviar={() =>
        onAgregar(
          [elegida?.name, nota.trim()].filter(Boolean).join(' · '),
          elegida ? { proteina: elegida } : {},
        )
      }
      onCerrar={onCerrar}
    >
      {proteinas.length > 0 && (
        <fieldset className="grid gap-2">
          <legend className="mb-2 text-sm font-medium">
            Proteína <span className="text-destructive">*</span>
          </legend>
          {proteinas.map((proteina) => (
            <Button
              key={proteina.id}
              variant={proteina === elegida ? 'default' : 'outline'}
              aria-pressed={proteina === elegida}
              onClick={() => setElegida(proteina)}
              className="h-auto min-h-11 justify-between py-2 text-left whitespace-normal"
            >
              <span className="min-w-0 text-pretty wrap-anywhere">{proteina.name}</span>
              {conPrecio && <span className="shrink-0 tabular-nums">{formatearImporte(proteina.price)}</span>}
            </Button>
          ))}
        </fieldset>
      )}
      <Campo etiqueta="Nota" ayuda="Opcional: agrega especificaciones para cocina.">
        <AreaTexto
          autoFocus
          value={nota}
          onChange={(evento) => setNota(evento.target.value)}
          placeholder="Ej: Sin pepino, extra masago, término medio..."
        />
      </Campo>
    </DialogoFormulario>
  )
}
