/*
 * Lets the agent set how many of a dish the customer wants, a note for the kitchen and, where the
 * product has a protein list, one protein. The choices stay in local state until the form is
 * submitted; then they go up together through `onConfirmar` and the dialog closes. The submit
 * button stands in the dialog's footer, outside the form, and shows either what is still to be
 * chosen or the amount for the quantity.
 */
import { type FormEvent, useId, useState } from 'react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import type { PlatilloElegido } from '@/service/callcenter/LineaLlamada.ts'
import type { ProductoPublico, ProteinaPublica } from '@/site/menu/MenuPublico.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { ControlCantidad } from '@/ui/ControlCantidad.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

interface DialogoProductoCallCenterProps {
  readonly producto: ProductoPublico
  readonly onCerrar: () => void
  readonly onConfirmar: (elegido: PlatilloElegido) => void
}

/** How the customer wants a dish. To be keyed by the dish, so that nothing is left of the last one. */
export function DialogoProductoCallCenter({
  producto,
  onCerrar,
  onConfirmar,
}: DialogoProductoCallCenterProps) {
  const [cantidad, setCantidad] = useState(1)
  const [nota, setNota] = useState('')
  // Null until a radio button is picked. For a dish with no protein list it stays null, and goes
  // up like that.
  const [proteina, setProteina] = useState<ProteinaPublica | null>(null)
  // The footer button reaches the form by this id through its `form` attribute. Without the link,
  // neither a click on it nor Enter would submit.
  const formulario = useId()
  const falta = producto.proteins !== undefined && !proteina
  // A protein's price takes the place of the dish's price and is not added to it. With a dish at
  // 90, a protein at 120 and a quantity of 2, the button shows the amount for 240.
  const precio = Number(proteina?.price ?? producto.price ?? 0)

  function confirmar(evento: FormEvent): void {
    evento.preventDefault()
    // The disabled button already stops the usual ways to submit. This holds the same rule for the
    // handler itself, so that a dish with a protein list is not handed up without one.
    if (falta) return
    // The note goes up just as it was typed. `agregarLineaLlamada` trims it before comparing, so
    // stray spaces around it do not make a second line.
    onConfirmar({ producto, cantidad, nota, proteina })
    onCerrar()
  }

  return (
    <Dialogo
      abierto
      onCambio={onCerrar}
      titulo={producto.name}
      pie={
        <Button
          type="submit"
          form={formulario}
          size="lg"
          disabled={falta}
          // Most dishes need no word more than their name: Enter adds them.
          data-autofocus={!producto.proteins || undefined}
          className="w-full tabular-nums"
        >
          {falta ? 'Elige una proteína' : `Agregar · ${formatearImporte(precio * cantidad)}`}
        </Button>
      }
    >
      <form id={formulario} onSubmit={confirmar} className="grid gap-5">
        {producto.proteins && (
          <fieldset className="grid gap-2">
            <legend className="mb-2 flex w-full items-baseline gap-2">
              <span className="font-semibold">Proteína</span>
              <span className="text-sm text-muted-foreground">Elige 1</span>
              <Insignia tono="alerta" className="ml-auto">
                Requerido
              </Insignia>
            </legend>
            {producto.proteins.map((opcion, lugar) => (
              <label
                key={opcion.id}
                className="flex min-h-12 cursor-pointer items-center gap-3 rounded-xl border bg-card px-4 text-sm has-checked:border-enfasis has-checked:bg-enfasis/8 has-checked:font-semibold has-focus-visible:outline-2 has-focus-visible:outline-offset-2 has-focus-visible:outline-ring"
              >
                <input
                  type="radio"
                  name="proteina"
                  checked={proteina?.id === opcion.id}
                  onChange={() => setProteina(opcion)}
                  data-autofocus={lugar === 0 || undefined}
                  className="size-4 accent-(--enfasis) outline-none"
                />
                <span className="min-w-0 flex-1">{opcion.name}</span>
                <span className="tabular-nums">{formatearImporte(opcion.price)}</span>
              </label>
            ))}
          </fieldset>
        )}
        <Campo etiqueta="Nota para la cocina (opcional)">
          <AreaTexto
            rows={2}
            placeholder="Ej: sin aguacate, extra picante, bien dorado…"
            value={nota}
            onChange={({ target }) => setNota(target.value)}
            className="min-h-16"
          />
        </Campo>
        <div className="flex items-center justify-between gap-3">
          <span className="font-semibold">Cantidad</span>
          <ControlCantidad
            cantidad={cantidad}
            minimo={1}
            onCambio={(cambio) => setCantidad(cantidad + cambio)}
          />
        </div>
      </form>
    </Dialogo>
  )
}
