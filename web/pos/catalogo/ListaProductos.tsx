import { SearchX } from 'lucide-react'
import { memo, useMemo } from 'react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { normalizarBusqueda } from '@/core/texto/normalizarBusqueda.ts'
import { MenuVacio } from '@/pos/catalogo/MenuVacio.tsx'
import { MuestraProducto } from '@/pos/catalogo/MuestraProducto.tsx'
import { type ProductoCatalogo, precioDesde } from '@/pos/catalogo/ProductoCatalogo.ts'
import type { Catalogo } from '@/pos/catalogo/useCatalogo.ts'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { RejillaVirtual } from '@/ui/RejillaVirtual.tsx'

/** Longer names lose their end on two lines of a phone, and often that alone tells two dishes apart: "… para 4", "… para 12". */
const NOMBRE_LARGO = 34

interface ListaProductosProps extends Pick<Catalogo, 'productos' | 'categorias'> {
  readonly categoria: string | null
  /** The search as `normalizarBusqueda` gives it; while there is any, the category does not count. */
  readonly buscado: string
  readonly alElegir: (producto: ProductoCatalogo) => void
}

/** The products of one category, or of all that match the search. */
export const ListaProductos = memo(function ListaProductos({
  productos,
  categorias,
  categoria,
  buscado,
  alElegir,
}: ListaProductosProps) {
  const nombres = useMemo(() => new Map(categorias.map(({ id, name }) => [id, name])), [categorias])
  const buscando = buscado !== ''
  // Normalised once for a whole search: a menu may have thousands of names, and every letter asks for all of them.
  const buscables = useMemo(
    () => (buscando ? productos.map(({ name }) => normalizarBusqueda(name)) : []),
    [productos, buscando],
  )
  const visibles = useMemo(() => {
    if (buscado) return productos.filter((_, lugar) => buscables[lugar]?.includes(buscado))
    return categoria ? productos.filter(({ category_id }) => category_id === categoria) : productos
  }, [productos, buscables, buscado, categoria])

  if (productos.length === 0) return <MenuVacio />
  if (visibles.length === 0) return <EstadoVacio icono={SearchX} titulo="No se encontraron productos" />
  return (
    <RejillaVirtual
      key={buscado ? 'busqueda' : categoria}
      etiqueta="Productos"
      elementos={visibles}
      clave={({ id }) => id}
      altoFila={6.5}
      anchoMinimo={9}
      alElegir={alElegir}
      claseElemento="has-[[data-piezas]]:border-enfasis/60 has-[[data-piezas]]:bg-primary/6"
      className="min-h-0 flex-1"
    >
      {(producto) => {
        const largo = producto.name.length > NOMBRE_LARGO
        return (
          <span
            className={`flex h-full flex-col justify-between gap-1 ${largo ? '[--muestra:--spacing(7)]' : ''}`}
          >
            <span
              className={`font-medium ${largo ? 'line-clamp-3 text-xs/tight' : 'line-clamp-2 text-sm/tight'}`}
            >
              {producto.name}
            </span>
            {/* A picture that finds no room beside the price falls out of sight. */}
            <span className="flex h-[max(var(--muestra,--spacing(9)),1lh)] flex-wrap items-end justify-between gap-x-2 overflow-hidden text-sm font-semibold tabular-nums">
              <span className="whitespace-nowrap">
                {producto.proteins && (
                  <span className="text-xs font-normal text-muted-foreground">Desde </span>
                )}
                {formatearImporte(precioDesde(producto))}
              </span>
              <MuestraProducto producto={producto} categoria={nombres.get(producto.category_id ?? '')} />
            </span>
          </span>
        )
      }}
    </RejillaVirtual>
  )
})
