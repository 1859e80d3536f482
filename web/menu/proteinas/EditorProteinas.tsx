/*
 * Edits the proteins of a dish and the entry being typed without holding either: both come in as
 * props, and each change goes out through a callback as a new list or a new entry. Switching a
 * protein on or off and removing it go straight to onChange. Adding is left to onAgregar, which is
 * reached from the button and from Enter in both fields. The lowest price among the active
 * proteins is shown as the price of the dish.
 */
import { Plus, Trash2 } from 'lucide-react'
import { type KeyboardEvent, useRef } from 'react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { type Proteina, type ProteinaEscrita, precioDesdeProteinas } from '@/menu/proteinas/Proteina.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface EditorProteinasProps {
  readonly value: readonly Proteina[]
  /**
   * Gets the whole new list, not just the protein that changed; the list in value is left as it
   * was.
   */
  readonly onChange: (proteinas: readonly Proteina[]) => void
  /**
   * Both fields as text, so that an empty or half-typed price can be held as well.
   */
  readonly escrita: ProteinaEscrita
  readonly onEscrita: (escrita: ProteinaEscrita) => void
  /** Puts the typed protein into the list; gives null when it lacks a name or a price. */
  readonly onAgregar: () => unknown
}

/** The proteins of a dish. Nothing is stored before the dish is. */
export function EditorProteinas({ value, onChange, escrita, onEscrita, onAgregar }: EditorProteinasProps) {
  const campoNombre = useRef<HTMLInputElement>(null)
  // Proteins that are switched off do not count: with 149 active and 99 inactive this is 149. With
  // none active it is null, and the line with the price of the dish is left out.
  const desde = precioDesdeProteinas(value)

  function agregar(): void {
    // A refused entry gives null, and the focus stays where it is so that the entry can be
    // completed. After a success it returns to the name, ready for the next protein, even if Enter
    // was pressed in the price.
    if (onAgregar()) campoNombre.current?.focus()
  }
  // Serves both the name and the price; keys other than Enter keep their usual effect.
  function alTeclear(evento: KeyboardEvent): void {
    if (evento.key !== 'Enter') return
    // Enter would save the whole product.
    evento.preventDefault()
    agregar()
  }

  return (
    <div className="grid gap-3 rounded-xl border p-4">
      <div>
        <h4 className="text-sm font-medium">Proteínas con precio propio</h4>
        <p className="mt-1 text-sm text-pretty text-muted-foreground">
          Agrega aquí las proteínas si cada una cuesta diferente. El precio del platillo será el de la{' '}
          <strong className="font-semibold text-foreground">más barata</strong> y en la web se mostrará como
          “Desde …”.
        </p>
      </div>
      {value.length > 0 && (
        <ul className="divide-y rounded-lg border">
          {value.map(({ id, name, price, is_active }) => (
            <li key={id} className="flex min-h-12 items-center gap-3 pl-3 text-sm">
              <span
                className={unirClases(
                  'min-w-0 flex-1 break-words',
                  !is_active && 'text-muted-foreground line-through',
                )}
              >
                {name}
              </span>
              <span className="font-medium tabular-nums">{formatearImporte(price)}</span>
              <Interruptor
                title="Disponible"
                aria-label={`${name} disponible`}
                valor={is_active}
                onCambio={(activa) =>
                  onChange(value.map((una) => (una.id === id ? { ...una, is_active: activa } : una)))
                }
              />
              <BotonIcono
                icono={Trash2}
                etiqueta={`Quitar ${name}`}
                className="text-muted-foreground"
                onClick={() => onChange(value.filter((una) => una.id !== id))}
              />
            </li>
          ))}
        </ul>
      )}
      {desde !== null && (
        <p className="text-sm">
          Precio del platillo: <strong className="tabular-nums">Desde {formatearImporte(desde)}</strong>
        </p>
      )}
      <div className="grid grid-cols-[1fr_8rem] items-end gap-2 sm:grid-cols-[1fr_8rem_auto]">
        <Campo etiqueta="Proteína">
          <Entrada
            ref={campoNombre}
            autoComplete="off"
            placeholder="Ej. Camarón"
            value={escrita.nombre}
            onChange={(evento) => onEscrita({ ...escrita, nombre: evento.target.value })}
            onKeyDown={alTeclear}
          />
        </Campo>
        <Campo etiqueta="Precio">
          <EntradaDinero
            placeholder="149"
            valor={escrita.precio}
            onCambio={(precio) => onEscrita({ ...escrita, precio })}
            onKeyDown={alTeclear}
            className="placeholder:font-normal"
          />
        </Campo>
        <Button variant="outline" onClick={agregar} className="max-sm:col-span-2">
          <Plus aria-hidden />
          Agregar
        </Button>
      </div>
    </div>
  )
}
