/*
 * Draws one editable dish of the first menu as a list item. It holds no state: the values come
 * from platillo, and each keystroke goes up through onCambiar as a change of a single field, which
 * PasoMenu merges into its draft.
 */
import { Trash2 } from 'lucide-react'
import { LARGOS } from '@/menu/importar/FilaMenuCsv.ts'
import type { PlatilloEscrito } from '@/platform/onboarding/menu/PlatilloEscrito.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

interface FilaPlatilloProps {
  /** Its place in the list, from 1. */
  readonly numero: number
  readonly platillo: PlatilloEscrito
  /**
   * Shown as a hint only; the category itself stays empty until leerEscritos fills it in on
   * saving.
   */
  readonly categoriaUsual: string | undefined
  /** The id of the list with the categories that there are. */
  readonly idCategorias: string
  /**
   * When false, the aria-invalid attribute is left out altogether; when true, PasoMenu finds the
   * field by it to move the focus there.
   */
  readonly precioMal: boolean
  /** Whether the row was asked for just now, and is to be written into. */
  readonly recienPedida: boolean
  readonly onCambiar: (cambio: Partial<PlatilloEscrito>) => void
  readonly onQuitar: () => void
}

/**
 * React applies autoFocus when an input mounts, so rows already on the page don't grab the focus
 * when recienPedida turns true for them.
 */
export function FilaPlatillo({
  numero,
  platillo,
  categoriaUsual = 'Categoría',
  idCategorias,
  precioMal,
  recienPedida,
  onCambiar,
  onQuitar,
}: FilaPlatilloProps) {
  // On a narrow screen the name and the bin share the first line, category and price the second,
  // and the description the third; the order classes do this without changing the tab order.
  return (
    <li className="grid grid-cols-[minmax(0,4fr)_minmax(0,3fr)_2.75rem] gap-2 rounded-xl border bg-card p-3 sm:grid-cols-[minmax(0,3fr)_minmax(0,2fr)_7rem_2.75rem]">
      <Entrada
        aria-label={`Producto ${numero}`}
        placeholder="Nombre del platillo"
        autoComplete="off"
        autoFocus={recienPedida}
        maxLength={LARGOS.name}
        className="max-sm:col-span-2"
        value={platillo.name}
        onChange={({ target }) => onCambiar({ name: target.value })}
      />
      <Entrada
        aria-label={`Categoría del producto ${numero} (elige o escribe una nueva)`}
        placeholder={categoriaUsual}
        autoComplete="off"
        list={idCategorias}
        maxLength={LARGOS.category}
        className="max-sm:order-1"
        value={platillo.category}
        onChange={({ target }) => onCambiar({ category: target.value })}
      />
      <Entrada
        aria-label="Precio"
        placeholder="Precio"
        autoComplete="off"
        inputMode="decimal"
        aria-invalid={precioMal || undefined}
        className="text-right tabular-nums max-sm:order-2 max-sm:col-span-2"
        value={platillo.precioTxt}
        onChange={({ target }) => onCambiar({ precioTxt: target.value })}
      />
      <BotonIcono
        icono={Trash2}
        etiqueta="Quitar fila"
        className="text-muted-foreground"
        onClick={onQuitar}
      />
      <Entrada
        aria-label={`Descripción del producto ${numero}`}
        placeholder="Descripción (opcional)"
        autoComplete="off"
        maxLength={LARGOS.description}
        className="col-span-full max-sm:order-3"
        value={platillo.description}
        onChange={({ target }) => onCambiar({ description: target.value })}
      />
    </li>
  )
}
