/*
 * Draws one line of the round with its picture, amount, note and buttons. The line itself belongs
 * to the caller: presses and typing go out through the callbacks and come back as a new `linea`,
 * and the only state kept here is whether the note field is open. A line with a promotion can only
 * be removed, while any other also has a note button and a quantity control.
 */
import { Check, StickyNote, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { Foto } from '@/core/imagenes/Foto.tsx'
import { type LineaComanda, montoLinea, precioUnitarioLinea } from '@/service/comanda/LineaComanda.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { ControlCantidad } from '@/ui/ControlCantidad.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

interface LineaResumenProps {
  readonly linea: LineaComanda
  /** The dish has run out since it was chosen. */
  readonly agotado: boolean
  /**
   * Receives a step of one piece, not the new quantity; the caller works that out from the round
   * it holds.
   */
  readonly onPiezas: (cambio: 1 | -1) => void
  /**
   * Receives the full text of the note, which replaces the former one, so an emptied field clears
   * it.
   */
  readonly onNota: (nota: string) => void
  /**
   * On a promotion's line this takes the whole promotion away, because `quitarLinea` removes its
   * other lines too; the button's label names the promotion for that reason.
   */
  readonly onQuitar: () => void
}

/** One line of the round before it is sent. */
export function LineaResumen({ linea, agotado, onPiezas, onNota, onQuitar }: LineaResumenProps) {
  const { product, protein, promocion, notes, quantity } = linea
  // Opening the field hides the written note and disables the button that opened it, so from then
  // on only the form closes it.
  const [anotando, setAnotando] = useState(false)
  // Judged by the price that the line carries, not by its `gratis` flag. Such a line shows the
  // badge and no amount, while a dish without a promotion that costs 0 still shows its amount.
  const gratis = promocion !== null && promocion.precio === 0

  // Two Gringas with Pastor at 82 show 164 beside the name, and 82 as the price of one below,
  // after the protein's name.
  return (
    <li className="grid gap-1 px-4 py-1.5">
      <div className="flex gap-3">
        <span className="mt-0.5 grid size-11 shrink-0 place-items-center overflow-hidden rounded-lg bg-muted text-muted-foreground">
          <Foto url={product.image_url} medida={160} />
        </span>
        <div className="min-w-0 flex-1">
          <div className="flex items-start justify-between gap-3">
            <p className="min-w-0 text-sm font-medium text-pretty">
              {product.name} {agotado && <Insignia tono="peligro">Agotado</Insignia>}
            </p>
            {!gratis && (
              <span className="text-sm font-semibold tabular-nums">
                {formatearImporte(montoLinea(linea))}
              </span>
            )}
          </div>
          {notes && !anotando && <p className="text-xs text-pretty text-muted-foreground italic">{notes}</p>}
          {/* The buttons look small, but take presses around them: a finger still has its 44 pixels. */}
          <div className="flex items-center justify-end gap-x-3 max-[17rem]:flex-wrap [&_button]:relative [&_button]:size-8 [&_button]:after:absolute [&_button]:after:-inset-1.5">
            {promocion ? (
              <p className="flex min-w-0 flex-1 flex-wrap gap-1">
                <Insignia>{promocion.nombre}</Insignia>
                {gratis && <Insignia tono="exito">GRATIS</Insignia>}
              </p>
            ) : (
              <p className="min-w-0 flex-1 text-xs text-pretty text-muted-foreground tabular-nums max-[17rem]:basis-full">
                {protein && `${protein.name} · `}
                {formatearImporte(precioUnitarioLinea(linea))} c/u
              </p>
            )}
            <BotonIcono
              icono={Trash2}
              etiqueta={promocion ? `Eliminar la promoción ${promocion.nombre}` : `Eliminar ${product.name}`}
              className="text-muted-foreground"
              onClick={onQuitar}
            />
            {!promocion && (
              <>
                <BotonIcono
                  icono={StickyNote}
                  etiqueta={`Nota de ${product.name}`}
                  disabled={anotando}
                  className="text-muted-foreground"
                  onClick={() => setAnotando(!anotando)}
                />
                <ControlCantidad de={product.name} cantidad={quantity} onCambio={onPiezas} />
              </>
            )}
          </div>
        </div>
      </div>
      {anotando && (
        <form
          className="flex gap-2 pb-1"
          onSubmit={(evento) => {
            // Without this the browser would submit the form itself and load the page again.
            evento.preventDefault()
            // Enter and the check button both end here, and there is nothing left to hand over:
            // `onNota` has had the text since the last letter.
            setAnotando(false)
          }}
        >
          <Entrada
            autoFocus
            aria-label={`Nota de ${product.name}`}
            placeholder="Agregar nota..."
            // The note goes onto the line with every letter: whoever sends the round from here has not confirmed it.
            value={notes}
            onChange={(evento) => onNota(evento.target.value)}
          />
          <BotonIcono icono={Check} variant="default" type="submit" etiqueta="Guardar la nota" />
        </form>
      )}
    </li>
  )
}
