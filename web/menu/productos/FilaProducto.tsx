import { Star } from 'lucide-react'
import { memo } from 'react'
import { formatearImporte, formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import type { Producto } from '@/menu/carta/leerCarta.ts'
import { FotoGuardada } from '@/menu/fotos/FotoGuardada.tsx'
import type { Platillo } from '@/menu/productos/Platillo.ts'
import { Insignia } from '@/ui/Insignia.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface FilaProductoProps {
  readonly platillo: Platillo
  readonly seVende: boolean
  /** The row's switch waits for the backend. */
  readonly cambiando: boolean
  readonly sucursal: string | undefined
  /** Where the list is not by category, each row says its own. */
  readonly conCategoria: boolean
  /** Units sold, in place of the words "no recipe". */
  readonly vendidos: number
  readonly onEditar: (producto: Producto) => void
  readonly onReceta: (producto: Producto) => void
  readonly onDisponible: (producto: Producto, disponible: boolean) => void
}

/** A product in the list: what it is, what it leaves, and whether the branch has it today. */
export const FilaProducto = memo(function FilaProducto({
  platillo,
  seVende,
  cambiando,
  sucursal,
  conCategoria,
  vendidos,
  onEditar,
  onReceta,
  onDisponible,
}: FilaProductoProps) {
  const { producto, proteinas, costo } = platillo
  const { name, price, is_featured, internal_only } = producto
  const margen = platillo.margen === null ? null : Math.round(platillo.margen)
  const sinReceta = vendidos > 0 ? `${vendidos} vendidos` : 'Sin receta'
  const enSucursal = sucursal ? ` en ${sucursal}` : ''
  return (
    <div className="@container flex h-full items-center gap-1 rounded-xl border bg-card pr-3">
      <button
        type="button"
        onClick={() => onEditar(producto)}
        className="grid h-full min-w-0 flex-1 grid-cols-[3rem_minmax(0,1fr)] content-center items-center gap-x-3 rounded-xl pl-3 text-left hover:bg-accent/60 focus-visible:-outline-offset-2 @xl:grid-cols-[3rem_minmax(0,1fr)_8rem]"
      >
        <FotoGuardada
          url={producto.image_url}
          medida={96}
          alt=""
          className={unirClases(
            'row-span-3 size-12 rounded-lg @xl:row-span-2',
            !seVende && 'opacity-50 grayscale',
          )}
        />
        <span className="flex min-w-0 items-center gap-1.5 @xl:self-end">
          <span
            className={unirClases(
              'line-clamp-2 text-sm/tight font-medium',
              !seVende && 'text-muted-foreground line-through',
            )}
          >
            {name}
          </span>
          {is_featured && (
            <Star aria-label="Favorito" className="size-3.5 shrink-0 fill-current text-warning" />
          )}
          {internal_only && <Insignia className="px-2 py-0">Solo interno</Insignia>}
        </span>
        <span className="truncate text-xs text-muted-foreground @xl:self-start">
          {detalles(platillo, conCategoria)}
        </span>
        <span className="text-sm/tight tabular-nums @xl:col-start-3 @xl:row-span-2 @xl:row-start-1 @xl:text-right">
          <span className="font-semibold">
            {proteinas > 1 && 'Desde '}
            {formatearMoneda(price, 'corto')}
          </span>
          <span className="text-muted-foreground @xl:hidden">
            {' · '}
            {margen === null ? sinReceta : `${margen} %`}
          </span>
        </span>
      </button>
      <button
        type="button"
        title={margen === null ? 'Agregar receta' : `Costo ${formatearImporte(costo)}. Abrir receta`}
        onClick={() => onReceta(producto)}
        className="hidden h-11 w-28 shrink-0 rounded-lg px-2 text-right text-sm tabular-nums hover:bg-accent @xl:block"
      >
        <span className="sr-only">Receta de {name}: </span>
        {margen === null ? (
          <span className="text-muted-foreground">{sinReceta}</span>
        ) : (
          <span className={margen > 0 ? 'text-success' : 'text-destructive'}>{margen} % margen</span>
        )}
      </button>
      <Interruptor
        valor={seVende}
        disabled={cambiando}
        title={`Disponible${enSucursal}`}
        aria-label={`${name} disponible${enSucursal}`}
        onCambio={(disponible) => onDisponible(producto, disponible)}
        className="ml-2"
      />
    </div>
  )
})

function detalles({ categoria, proteinas, estaciones }: Platillo, conCategoria: boolean): string {
  const estacion = estaciones[0]?.name
  const cuantas = proteinas > 0 && cuantos(proteinas, 'proteína')
  return [conCategoria && categoria, cuantas, estacion ?? (!cuantas && 'Sin estación')]
    .filter(Boolean)
    .join(' · ')
}
