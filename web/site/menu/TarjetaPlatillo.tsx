import { Plus, Star } from 'lucide-react'
import { useId } from 'react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { rutaProducto } from '@/site/enlacesSitio.ts'
import { EnlacePulsable } from '@/site/marco/EnlacePulsable.tsx'
import { aparecerAlLlegar } from '@/site/menu/aparecerAlLlegar.ts'
import { FotoPlatillo } from '@/site/menu/FotoPlatillo.tsx'
import { type ProductoPublico, precioAnterior, precioDesde } from '@/site/menu/MenuPublico.ts'
import { modosDePedir } from '@/site/pedidos/comoSePide.ts'

interface TarjetaPlatilloProps {
  readonly product: ProductoPublico
  /** Where dishes are sold, the card shows that it leads into the cart. What there is to choose is on the dish's page. */
  readonly onAdd?: unknown
  readonly promoBadge?: string | undefined
  /** Whether the guided tour points at this card. */
  readonly guia?: boolean
}

/** A dish in the menu. The whole card leads to its page, also before any script has arrived. */
export function TarjetaPlatillo({ product, onAdd, promoBadge, guia = false }: TarjetaPlatilloProps) {
  const { name, etiqueta, description, is_featured, proteins } = product
  const detalle = useId()
  const precio = precioDesde(product)
  const anterior = precioAnterior(product, precio)
  const ruta = rutaProducto(product)
  return (
    <EnlacePulsable
      ref={aparecerAlLlegar}
      to={ruta}
      aria-label={`Ver ${name}`}
      aria-describedby={detalle}
      {...(guia && { 'data-tour': 'platillo', 'data-href': ruta })}
      className="group sitio-tarjeta flex h-full gap-4 overflow-hidden p-3 pl-4 transition-[opacity,translate] duration-350 ease-[cubic-bezier(0.22,1,0.36,1)] print:translate-none! print:opacity-100! print:transition-none!"
    >
      <span id={detalle} className="flex min-w-0 grow flex-col items-start gap-1.5 py-1">
        <span className="sitio-h text-[1.05rem]/snug uppercase wrap-anywhere">{name}</span>
        <span className="flex flex-wrap items-baseline gap-x-2 font-semibold tabular-nums">
          <span>
            {proteins && <span className="font-normal text-muted-foreground">Desde </span>}
            {formatearMoneda(precio)}
          </span>
          {anterior !== null && (
            <s className="text-sm font-normal text-muted-foreground">
              <span className="sr-only">antes </span>
              {formatearMoneda(anterior)}
            </s>
          )}
        </span>
        {description && (
          <span className="line-clamp-2 text-sm/relaxed text-(--tinta-suave)">{description}</span>
        )}
        {(is_featured || etiqueta || promoBadge) && (
          <span className="mt-auto flex flex-wrap gap-1.5 pt-1 text-xs font-semibold">
            {is_featured && (
              <span className="inline-flex items-center gap-1 rounded-full sitio-lleno px-2.5 py-1">
                <Star aria-hidden className="size-3 fill-current" />
                Favorito
              </span>
            )}
            {etiqueta && <span className={ETIQUETA}>{etiqueta}</span>}
            {promoBadge && <span className={`${ETIQUETA} text-enfasis`}>{promoBadge}</span>}
          </span>
        )}
      </span>
      <span className="relative size-30 shrink-0 self-center sm:size-32">
        <span className="sitio-r block size-full overflow-hidden bg-foreground/5">
          <FotoPlatillo platillo={product} medida={384} entera className="size-full" />
        </span>
        {onAdd !== undefined && modosDePedir() && (
          <span
            aria-hidden
            className="absolute -right-1 -bottom-1 grid size-11 place-items-center rounded-full sitio-lleno shadow-md transition-[scale] group-active:scale-85"
          >
            <Plus className="size-5" />
          </span>
        )}
      </span>
    </EnlacePulsable>
  )
}

const ETIQUETA = 'rounded-full border border-current px-2.5 py-0.75'
