/*
 * Shows one article for reading, with its category, its draft mark and the date of its last
 * change. It loads and changes nothing: the article comes complete from the caller, the text is
 * handed on to be laid out, and going back or editing is passed up through callbacks.
 */
import { ArrowLeft, Pencil } from 'lucide-react'
import type { Articulo } from '@/admin/manuales/Articulo.ts'
import { ContenidoArticulo } from '@/admin/manuales/ContenidoArticulo.tsx'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { Button } from '@/ui/Button.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { useCerrarConAtras } from '@/ui/useCerrarConAtras.ts'
import { useDesdeArriba } from '@/ui/useDesdeArriba.ts'

interface LecturaArticuloProps {
  readonly articulo: Articulo
  /**
   * The category's name, not its id. An empty one shows no badge.
   */
  readonly categoria: string
  readonly onVolver: () => void
  /** Left out for those who only read. */
  readonly onEditar: (() => void) | undefined
}

/** One article, in the list's place. */
export function LecturaArticulo({ articulo, categoria, onVolver, onEditar }: LecturaArticuloProps) {
  // Given the same callback as the Volver button, so both ways out end in the same place.
  useCerrarConAtras(onVolver)
  useDesdeArriba()
  const { title, content, is_published, updated_at } = articulo
  // In Intl date options an undefined timeZone means the zone of the device, so near midnight two
  // readers in different zones can see different days. ListaArticulos passes the same value, which
  // keeps its date and this one on the same day.
  const actualizado = formatearFecha(updated_at, { dateStyle: 'long', timeZone: undefined })
  return (
    <article className="mx-auto max-w-3xl">
      <div className="mb-4 flex items-center justify-between gap-2">
        <Button variant="ghost" className="-ml-4" onClick={onVolver}>
          <ArrowLeft aria-hidden />
          Volver
        </Button>
        {onEditar && (
          <Button variant="outline" onClick={onEditar}>
            <Pencil aria-hidden />
            Editar
          </Button>
        )}
      </div>
      <p className="flex flex-wrap gap-1.5">
        {categoria && <Insignia>{categoria}</Insignia>}
        {!is_published && <Insignia tono="alerta">Borrador</Insignia>}
      </p>
      <h1 className="mt-2 text-2xl font-semibold text-balance wrap-break-word">{title}</h1>
      <p className="mt-1 mb-6 text-sm text-muted-foreground">Actualizado: {actualizado}</p>
      <ContenidoArticulo contenido={content} />
    </article>
  )
}
