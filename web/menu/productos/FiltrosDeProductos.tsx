import { type ReactNode, startTransition, useMemo, useOptimistic } from 'react'
import type { Carta } from '@/menu/carta/leerCarta.ts'
import {
  type EstadoPlatillo,
  type FiltrosPlatillos,
  type OrdenPlatillos,
  pasaEstado,
} from '@/menu/productos/filtrarPlatillos.ts'
import type { Platillo } from '@/menu/productos/Platillo.ts'
import { EntradaBusqueda } from '@/ui/EntradaBusqueda.tsx'
import { Fichas } from '@/ui/Fichas.tsx'
import { Selector } from '@/ui/Selector.tsx'

const ESTADOS: readonly { readonly valor: EstadoPlatillo; readonly etiqueta: string }[] = [
  { valor: 'all', etiqueta: 'Todos' },
  { valor: 'apagados', etiqueta: 'Agotados aquí' },
  { valor: 'sin_foto', etiqueta: 'Sin foto' },
  { valor: 'sin_receta', etiqueta: 'Sin receta' },
  { valor: 'con_promo', etiqueta: 'Con promoción' },
]

const ORDENES: readonly { readonly valor: OrdenPlatillos; readonly etiqueta: string }[] = [
  { valor: 'name', etiqueta: 'Por categoría' },
  { valor: 'price_asc', etiqueta: 'Precio: menor a mayor' },
  { valor: 'price_desc', etiqueta: 'Precio: mayor a menor' },
  { valor: 'margin_asc', etiqueta: 'Margen: menor a mayor' },
  { valor: 'margin_desc', etiqueta: 'Margen: mayor a menor' },
]

interface FiltrosDeProductosProps {
  readonly carta: Carta
  readonly platillos: readonly Platillo[]
  readonly sucursal: string | null
  readonly filtros: FiltrosPlatillos
  readonly onCambio: (cambios: Partial<FiltrosPlatillos>) => void
  /** Stands beside the search field. */
  readonly accion: ReactNode
  /** What there is to say about the list. */
  readonly nota: ReactNode
}

/** How the list of products is narrowed and ordered. */
export function FiltrosDeProductos({
  carta,
  platillos,
  sucursal,
  filtros,
  onCambio,
  accion,
  nota,
}: FiltrosDeProductosProps) {
  // What was typed or pressed shows at once; the list follows when there is time for it.
  const [puestos, mostrar] = useOptimistic(filtros, (actuales, cambios: Partial<FiltrosPlatillos>) => ({
    ...actuales,
    ...cambios,
  }))
  const cambiar = (cambios: Partial<FiltrosPlatillos>) =>
    startTransition(() => {
      mostrar(cambios)
      onCambio(cambios)
    })

  const categorias = useMemo(
    () => [
      { valor: 'all', etiqueta: 'Todas', cuantos: carta.productos.length },
      ...carta.categorias.map(({ id, name }) => ({
        valor: id,
        etiqueta: name,
        cuantos: carta.productos.filter(({ category_id }) => category_id === id).length,
      })),
    ],
    [carta],
  )
  const estados = useMemo(
    () =>
      ESTADOS.map((estado) => ({
        ...estado,
        ...(estado.valor !== 'all' && {
          cuantos: platillos.filter((platillo) => pasaEstado(platillo, estado.valor, sucursal)).length,
        }),
      })),
    [platillos, sucursal],
  )

  return (
    <>
      {/* Below the page's header, wherever a long list is scrolled to. */}
      <div className="sticky top-14 z-10 -mx-1 -my-2 grid grid-cols-[minmax(0,1fr)_auto] gap-2 bg-background px-1 py-2 md:top-16 @4xl:grid-cols-[minmax(0,1fr)_13rem_13rem_auto]">
        <EntradaBusqueda
          aria-label="Buscar productos"
          placeholder="Buscar por nombre o descripción…"
          valor={puestos.busqueda}
          onCambio={(busqueda) => cambiar({ busqueda })}
        />
        <div className="grid grid-cols-[6fr_5fr] gap-2 @max-4xl:order-last @max-4xl:col-span-2 @4xl:contents">
          <Selector
            aria-label="Estación de cocina"
            valor={puestos.estacion}
            onCambio={(estacion) => cambiar({ estacion })}
            className="text-sm"
            opciones={[
              { valor: 'all', etiqueta: 'Todas las estaciones' },
              { valor: 'none', etiqueta: 'Sin estación' },
              ...carta.estaciones.map(({ id, name }) => ({ valor: id, etiqueta: name })),
            ]}
          />
          <Selector
            aria-label="Ordenar"
            valor={puestos.orden}
            onCambio={(orden) => cambiar({ orden })}
            className="text-sm"
            opciones={ORDENES}
          />
        </div>
        {accion}
      </div>
      <Fichas
        etiqueta="Categoría"
        valor={puestos.categoria}
        onCambio={(categoria) => cambiar({ categoria })}
        opciones={categorias}
      />
      {nota}
      <Fichas
        etiqueta="Estado"
        discretas
        valor={puestos.estado}
        onCambio={(estado) => cambiar({ estado })}
        opciones={estados}
      />
    </>
  )
}
