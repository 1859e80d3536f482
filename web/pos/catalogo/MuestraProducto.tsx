import { createContext, use } from 'react'
import { Foto } from '@/core/imagenes/Foto.tsx'
import { aspectoCategoria } from '@/pos/catalogo/aspectoCategoria.ts'
import type { ProductoCatalogo } from '@/pos/catalogo/ProductoCatalogo.ts'
import { unirClases } from '@/ui/unirClases.ts'

/** How many of each product the ticket has. Read where it is shown: the menu itself is not drawn with every tap. */
export const PiezasEnTicket = createContext<ReadonlyMap<string, number>>(new Map())

interface MuestraProductoProps {
  readonly producto: ProductoCatalogo
  readonly categoria: string | undefined
}

/** A dish's picture, or else its category's icon, under the number that was added. */
export function MuestraProducto({ producto: { id, image_url }, categoria }: MuestraProductoProps) {
  const piezas = use(PiezasEnTicket).get(id) ?? 0
  const { icono: Icono, tinte } = aspectoCategoria(categoria)
  return (
    <span
      data-piezas={piezas || undefined}
      className="relative grid size-(--muestra,--spacing(9)) shrink-0 place-items-center overflow-hidden rounded-lg"
    >
      <Foto
        url={image_url}
        medida={120}
        repuesto={<Icono aria-hidden className={unirClases('size-4', tinte)} />}
      />
      {piezas > 0 && (
        <span className="absolute inset-0 grid place-items-center bg-primary/85 font-display text-lg font-semibold text-primary-foreground">
          {piezas}
          <span className="sr-only"> en el ticket</span>
        </span>
      )}
    </span>
  )
}
