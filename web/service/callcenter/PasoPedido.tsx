/*
 * Shows the menu beside the order of a phone call and lets the agent fill one from the other. The
 * order itself belongs to the parent: every change is worked out from `lineas` and handed back
 * whole through `onLineas`, while only the dish being chosen and the search text are kept here. A
 * dish picked in the menu, by click or by Enter in the search field, opens a dialog, and what that
 * dialog confirms is merged into the lines. The menu shows either one category or the search
 * results, and typed text wins over the category. Both ways on, back and forward, are left to the
 * parent.
 */
import { ArrowLeft, ArrowRight, SearchX, ShoppingBag } from 'lucide-react'
import { useCallback, useMemo, useState } from 'react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { buscarPlatillo, menuDeLlamada } from '@/service/callcenter/buscarPlatillo.ts'
import { DialogoProductoCallCenter } from '@/service/callcenter/DialogoProductoCallCenter.tsx'
import { agregarLineaLlamada, cambiarCantidad, type LineaLlamada } from '@/service/callcenter/LineaLlamada.ts'
import { FaltaParaMinimo, TotalesDeLlamada } from '@/service/callcenter/TotalesDeLlamada.tsx'
import type { TotalesLlamada } from '@/service/callcenter/useTotalesLlamada.ts'
import type { ProductoPublico } from '@/site/menu/MenuPublico.ts'
import { useMenuPublico } from '@/site/menu/useMenuPublico.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { ControlCantidad } from '@/ui/ControlCantidad.tsx'
import { EntradaBusqueda } from '@/ui/EntradaBusqueda.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { RejillaVirtual } from '@/ui/RejillaVirtual.tsx'
import { reposarLoMovido } from '@/ui/reposarLoMovido.ts'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { unaParada } from '@/ui/unaParada.ts'
import { variosRef } from '@/ui/variosRef.ts'

/** The height of a dish in the list, in rem. */
const ALTO_PLATILLO = 4.5

/**
 * `PasoPedido` takes out the props it uses itself and spreads the remaining three, `sucursal`,
 * `categoria` and `onCategoria`, into the menu. A prop added here must be destructured there, or
 * it travels on to `MenuDeLlamada`.
 */
interface PasoPedidoProps {
  readonly sucursal: string | null
  /**
   * May be null or an id that the menu does not have: the menu then shows its first category,
   * without reporting that through `onCategoria`.
   */
  readonly categoria: string | null
  readonly onCategoria: (categoria: string) => void
  readonly lineas: readonly LineaLlamada[]
  /**
   * Receives the complete new list, not the change. It is computed from the `lineas` of the
   * current render, so the parent has to pass the new list back down before the next change builds
   * on it.
   */
  readonly onLineas: (lineas: readonly LineaLlamada[]) => void
  readonly totales: TotalesLlamada
  readonly onAtras: () => void
  /**
   * Called only with at least one line in the order; with none, the button shows an error notice
   * instead and the agent stays on this step.
   */
  readonly onContinuar: () => void
}

/** Writes down what the customer says, dish by dish. */
export function PasoPedido({ lineas, onLineas, totales, onAtras, onContinuar, ...menu }: PasoPedidoProps) {
  // The dish whose dialog is open, or null when there is none. The dialog is keyed by the dish's
  // id, so another dish starts with fresh dialog state. Confirming only adds the line; it is
  // `onCerrar` that sets this back to null.
  const [eligiendo, setEligiendo] = useState<ProductoPublico | null>(null)
  // Keeps one identity across renders, so a change in the order or its totals does not by itself
  // give the menu's grid a new callback.
  const elegir = useCallback((producto: ProductoPublico) => setEligiendo(producto), [])

  return (
    <div className="grid gap-4 lg:grid-cols-[minmax(0,1fr)_23rem] lg:items-start">
      <MenuDeLlamada {...menu} onElegir={elegir} />
      {/* On a small screen the way on stays in sight, below the menu as below the order. */}
      <div className="grid gap-4 max-lg:contents lg:sticky lg:top-20">
        <Tarjeta aria-label="Pedido" className="grid gap-4">
          <h2 className="font-semibold">Pedido</h2>
          {lineas.length === 0 ? (
            <EstadoVacio icono={ShoppingBag} titulo="Agrega platillos del menú" />
          ) : (
            <>
              <ul
                ref={renglones}
                className="-mx-5 divide-y border-y px-5 lg:max-h-[max(9rem,calc(100dvh-27rem))] lg:overflow-y-auto"
              >
                {lineas.map((linea) => (
                  <Renglon
                    key={linea.lineId}
                    linea={linea}
                    onCantidad={(cambio) => onLineas(cambiarCantidad(lineas, linea.lineId, cambio))}
                  />
                ))}
              </ul>
              <TotalesDeLlamada totales={totales} desglosado />
            </>
          )}
        </Tarjeta>
        <div className="flex flex-wrap gap-2 max-lg:sticky max-lg:bottom-0 max-lg:-mx-4 max-lg:border-t max-lg:bg-background max-lg:px-4 max-lg:py-3">
          {/* On a phone the order lies below the menu, where the agent would see too late what the minimum lacks. */}
          {lineas.length > 0 && (
            <FaltaParaMinimo totales={totales} className="w-full text-center lg:hidden" />
          )}
          <Button variant="outline" size="lg" aria-label="Atrás" onClick={onAtras} className="px-4">
            <ArrowLeft aria-hidden />
          </Button>
          <Button
            size="lg"
            className="flex-1"
            onClick={() => (lineas.length > 0 ? onContinuar() : avisar.error('Agrega al menos un platillo'))}
          >
            Continuar
            {lineas.length > 0 && (
              <span className="tabular-nums lg:hidden">· {formatearImporte(totales.total)}</span>
            )}
            <ArrowRight aria-hidden />
          </Button>
        </div>
      </div>
      {eligiendo && (
        <DialogoProductoCallCenter
          key={eligiendo.id}
          producto={eligiendo}
          onCerrar={() => setEligiendo(null)}
          onConfirmar={(elegido) => onLineas(agregarLineaLlamada(lineas, elegido))}
        />
      )}
    </div>
  )
}

/**
 * Picks its types from the step's props so that the rest object spread into this component keeps
 * matching them.
 */
interface MenuDeLlamadaProps extends Pick<PasoPedidoProps, 'sucursal' | 'categoria' | 'onCategoria'> {
  readonly onElegir: (producto: ProductoPublico) => void
}

/**
 * Lists the sellable dishes and reports the chosen one through `onElegir`, without knowing the
 * order. The list's box is never taller than its dishes stacked in a single column: three dishes
 * allow 3 × 4.5 = 13.5rem, however much room the screen has.
 */
function MenuDeLlamada({ sucursal, categoria, onCategoria, onElegir }: MenuDeLlamadaProps) {
  // `data` stays undefined both while loading and after a failure, so `isPending` has to be asked
  // first below; otherwise the failure message would appear during the first load.
  const { data, isPending, isFetching, refetch } = useMenuPublico()
  const [buscado, setBuscado] = useState('')
  // The fallback to an empty list sits inside the memo, so the dependency is `data` itself and not
  // an array that is new on each render. Categories left without a dish for this branch are kept,
  // which is why the list can be empty for a category that has a button.
  const menu = useMemo(() => menuDeLlamada(data ?? [], sucursal), [data, sucursal])
  // Undefined only when the menu has no categories at all, hence the optional chaining wherever it
  // is read.
  const elegida = menu.find(({ id }) => id === categoria) ?? menu[0]
  // Spaces alone do not count as a search. While this is true no category button appears pressed,
  // and the grid gets the key `busqueda`, so moving between search and category mounts a new grid,
  // while typing further keeps the same one.
  const buscando = buscado.trim() !== ''
  // A search runs through all categories, not just the chosen one, but on the menu already
  // filtered for the branch, so it cannot bring up a dish that the branch does not sell.
  const platillos = buscando ? buscarPlatillo(menu, buscado) : (elegida?.products ?? [])

  return (
    <section aria-label="Menú" className="grid min-w-0 gap-3">
      <EntradaBusqueda
        autoFocus
        aria-label="Buscar platillo"
        placeholder="Buscar platillo"
        valor={buscado}
        onCambio={setBuscado}
        // After a dish was added, the next search is typed over the last.
        onFocus={({ target }) => target.select()}
        onKeyDown={(evento) => {
          // The first hit is the one at the top of the results, where names that begin with the
          // typed text come first. Enter does nothing without a search, so an empty field does not
          // open the first dish of the category.
          const [primero] = platillos
          if (evento.key !== 'Enter' || !buscando || !primero) return
          // Without this, the same Enter would also press the button that gets the focus in the dialog.
          evento.preventDefault()
          onElegir(primero)
        }}
      />
      <div
        ref={filaDeCategorias}
        className="flex flex-wrap gap-2 max-lg:-mx-4 max-lg:flex-nowrap max-lg:overflow-x-auto max-lg:px-4 max-lg:[scrollbar-width:none]"
      >
        {menu.map(({ id, name }) => (
          <Button
            key={id}
            variant={id === elegida?.id && !buscando ? 'default' : 'outline'}
            aria-pressed={id === elegida?.id && !buscando}
            onClick={() => {
              onCategoria(id)
              // The text has to go as well: as long as it stands, the results hide the category
              // that was just chosen.
              setBuscado('')
            }}
          >
            {name}
          </Button>
        ))}
      </div>
      {isPending ? (
        <div role="status" aria-label="Cargando el menú" className="grid gap-2 sm:grid-cols-2">
          {['a', 'b', 'c', 'd', 'e', 'f'].map((lugar) => (
            <Esqueleto key={lugar} className="h-16 rounded-xl" />
          ))}
        </div>
      ) : !data ? (
        <EstadoFallido titulo="No se pudo cargar el menú" onReintentar={refetch} reintentando={isFetching} />
      ) : platillos.length === 0 ? (
        <EstadoVacio
          icono={SearchX}
          titulo={buscando ? 'Ningún platillo se llama así' : 'Nada de esta categoría se vende hoy aquí'}
        />
      ) : (
        <div
          className="flex h-[50dvh] flex-col lg:h-[max(20rem,calc(100dvh-19rem))]"
          style={{ maxHeight: `${platillos.length * ALTO_PLATILLO}rem` }}
        >
          <RejillaVirtual
            key={buscando ? 'busqueda' : elegida?.id}
            etiqueta="Platillos"
            elementos={platillos}
            clave={({ id }) => id}
            altoFila={ALTO_PLATILLO}
            anchoMinimo={15}
            alElegir={onElegir}
            className="min-h-0 flex-1"
          >
            {({ name, price }) => (
              <span className="flex h-full items-center justify-between gap-3">
                <span className="line-clamp-2 font-medium">{name}</span>
                <span className="tabular-nums">{formatearImporte(price)}</span>
              </span>
            )}
          </RejillaVirtual>
        </div>
      )}
    </section>
  )
}

/**
 * Built once, outside the components, because React detaches and reattaches a ref callback whose
 * identity changes, which would happen on every render if these were combined inline.
 */
const filaDeCategorias = variosRef(mostrarQueSigue, unaParada)
const renglones = variosRef(unaParada, reposarLoMovido)

interface RenglonProps {
  readonly linea: LineaLlamada
  /**
   * One step up or down, not the new quantity. A step down from 1 takes the line out of the order.
   */
  readonly onCantidad: (cambio: 1 | -1) => void
}

/**
 * `price` is for one piece, so the row shows the product: 3 pieces at 120 give 360.
 */
function Renglon({ linea: { name, notes, price, quantity }, onCantidad }: RenglonProps) {
  return (
    <li className="py-1.5">
      <p className="flex items-start justify-between gap-3 text-sm font-medium">
        <span className="text-pretty">{name}</span>
        <span className="font-semibold tabular-nums">{formatearImporte(price * quantity)}</span>
      </p>
      <div className="flex items-center gap-3 [&_button]:relative [&_button]:size-8 [&_button]:after:absolute [&_button]:after:-inset-1.5">
        <p className="min-w-0 flex-1 text-xs text-pretty text-muted-foreground">{notes}</p>
        <ControlCantidad de={name} cantidad={quantity} onCambio={onCantidad} />
      </div>
    </li>
  )
}
