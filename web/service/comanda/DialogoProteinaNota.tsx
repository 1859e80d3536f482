/*
 * Asks for a note and, where the dish has proteins, for one of them, then reports both through
 * onAgregar and leaves closing to the parent. With no protein or a single one the form is
 * submitted; with several, pressing a protein adds the dish at once, so no submit button is drawn.
 */
import { useState } from 'react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { type ProductoCatalogo, type Proteina, precioDesde } from '@/pos/catalogo/ProductoCatalogo.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { BotonCancelar, Dialogo } from '@/ui/Dialogo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

interface DialogoProteinaNotaProps {
  readonly producto: ProductoCatalogo
  /**
   * The note arrives trimmed and may be empty; the protein is null only for a dish that has none.
   */
  readonly onAgregar: (proteina: Proteina | null, nota: string) => void
  readonly onCerrar: () => void
}

/** How a dish is to be made: with which protein, and what the kitchen should know. */
export function DialogoProteinaNota({ producto, onAgregar, onCerrar }: DialogoProteinaNotaProps) {
  const proteinas = producto.proteins ?? []
  // One protein leaves nothing to choose: it is shown as pressed and goes along with the submit.
  // None or several give null.
  const unica = proteinas.length === 1 ? (proteinas[0] ?? null) : null
  const [nota, setNota] = useState('')
  // With several proteins this is announced as a starting price, and each button shows its own.
  const precio = formatearImporte(precioDesde(producto))

  return (
    <Dialogo
      abierto
      onCambio={onCerrar}
      titulo={producto.name}
      descripcion={proteinas.length > 1 ? `Desde ${precio}` : precio}
      pie={
        <>
          <BotonCancelar />
          {(proteinas.length === 0 || unica) && (
            <Button type="submit" form="platillo">
              Agregar
            </Button>
          )}
        </>
      }
    >
      <form
        id="platillo"
        className="grid gap-5"
        onSubmit={(evento) => {
          // Without this the browser would submit the form itself and reload the page.
          evento.preventDefault()
          // Enter in a lone text field can submit a form even without a submit button, so the
          // condition is checked again. With two proteins, Enter adds nothing.
          if (proteinas.length === 0 || unica) onAgregar(unica, nota.trim())
        }}
      >
        <Campo etiqueta="Especificaciones (opcional)">
          <Entrada
            autoFocus={proteinas.length === 0}
            placeholder="Ej: sin cebolla, extra picante..."
            value={nota}
            onChange={(evento) => setNota(evento.target.value)}
          />
        </Campo>
        {proteinas.length > 0 && (
          <fieldset className="grid gap-2">
            <legend className="mb-2 flex w-full items-baseline justify-between text-sm font-medium">
              <span>
                Proteína <span className="text-destructive">*</span>
              </span>
              <span className="font-normal text-muted-foreground">Tócala para agregar</span>
            </legend>
            {proteinas.map((proteina) => (
              <Button
                key={proteina.id}
                variant="outline"
                size="lg"
                aria-pressed={proteina === unica}
                className="justify-between aria-pressed:border-enfasis aria-pressed:inset-ring aria-pressed:inset-ring-enfasis"
                onClick={() => onAgregar(proteina, nota.trim())}
              >
                <span className="truncate">{proteina.name}</span>
                <span className="tabular-nums">{formatearImporte(proteina.price)}</span>
              </Button>
            ))}
          </fieldset>
        )}
      </form>
    </Dialogo>
  )
}
