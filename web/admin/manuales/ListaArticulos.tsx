/*
 * Lists articles as rows that open for reading, with edit and delete buttons for an administrator.
 * It keeps no state: rows follow the order and selection of the array received, and each action
 * hands the whole article back to the caller.
 */
import { FileText } from 'lucide-react'
import { AccionesDeFila } from '@/admin/manuales/AccionesDeFila.tsx'
import type { Articulo } from '@/admin/manuales/Articulo.ts'
import type { Categoria } from '@/admin/manuales/Categoria.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { Insignia } from '@/ui/Insignia.tsx'

interface ListaArticulosProps {
  /**
   * Shown as given, drafts included. Which ones a reader may see has to be settled before they get
   * here.
   */
  readonly articulos: readonly Articulo[]
  readonly categorias: readonly Categoria[]
  /**
   * Decides just whether the edit and delete buttons appear; it filters no rows.
   */
  readonly esAdmin: boolean
  readonly onLeer: (articulo: Articulo) => void
  readonly onEditar: (articulo: Articulo) => void
  /**
   * The row itself removes nothing; asking first and deleting are up to the receiver.
   */
  readonly onEliminar: (articulo: Articulo) => void
}

export function ListaArticulos({
  articulos,
  categorias,
  esAdmin,
  onLeer,
  onEditar,
  onEliminar,
}: ListaArticulosProps) {
  // Each row is a `group` because AccionesDeFila's classes react to hover and focus on it; without
  // that name its buttons would stay invisible under a mouse. They stand beside the reading button
  // and not inside it, since HTML allows no button within another and a click on them would also
  // open the article.
  return (
    <ul className="grid grid-cols-1 gap-2">
      {articulos.map((articulo) => {
        const { id, category_id, title, is_published, updated_at } = articulo
        // A category that is not in the list gives an empty name, and the row still shows its date
        // after the dot.
        const categoria = categorias.find((una) => una.id === category_id)?.name ?? ''
        return (
          <li key={id} className="group flex items-center rounded-xl border bg-card pr-1 hover:bg-accent">
            <button
              type="button"
              onClick={() => onLeer(articulo)}
              className="flex min-h-16 min-w-0 grow items-center gap-3 rounded-xl py-3 pl-4 text-left"
            >
              <FileText aria-hidden className="size-5 shrink-0 text-muted-foreground" />
              <span className="grid min-w-0 gap-0.5">
                <span className="flex flex-wrap items-center gap-x-2 gap-y-1 font-medium">
                  <span className="min-w-0 wrap-break-word">{title}</span>
                  {!is_published && <Insignia tono="alerta">Borrador</Insignia>}
                </span>
                <span className="text-sm text-muted-foreground">
                  {categoria} · {formatearFecha(updated_at, { dateStyle: 'medium', timeZone: undefined })}
                </span>
              </span>
            </button>
            {esAdmin && (
              <AccionesDeFila
                nombre={title}
                onEditar={() => onEditar(articulo)}
                onEliminar={() => onEliminar(articulo)}
              />
            )}
          </li>
        )
      })}
    </ul>
  )
}
