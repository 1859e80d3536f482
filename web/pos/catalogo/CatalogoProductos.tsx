import { Tag } from 'lucide-react'
import { type KeyboardEvent, memo, useCallback, useDeferredValue, useMemo, useState } from 'react'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { normalizarBusqueda } from '@/core/texto/normalizarBusqueda.ts'
import type { ArmadoElegido } from '@/menu/armado/Armado.ts'
import { RequiereInternet } from '@/pos/caja/RequiereInternet.tsx'
import { aspectoCategoria } from '@/pos/catalogo/aspectoCategoria.ts'
import { DialogoProteina } from '@/pos/catalogo/DialogoProteina.tsx'
import { ListaProductos } from '@/pos/catalogo/ListaProductos.tsx'
import { type ProductoCatalogo, type Proteina, precioDesde } from '@/pos/catalogo/ProductoCatalogo.ts'
import { useArrastre } from '@/pos/catalogo/useArrastre.ts'
import type { Catalogo } from '@/pos/catalogo/useCatalogo.ts'
import { categoriaInicial } from '@/pos/cobro/cobroCaja.ts'
import { DialogoArmado } from '@/pos/promocion/DialogoArmado.tsx'
import { SelectorPromocion, type SelectorPromocionProps } from '@/pos/promocion/SelectorPromocion.tsx'
import type { TipoPedidoRpc } from '@/pos/ticket/LineaTicket.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { EntradaBusqueda } from '@/ui/EntradaBusqueda.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { reposarLoMovido } from '@/ui/reposarLoMovido.ts'
import { unaParada } from '@/ui/unaParada.ts'
import { variosRef } from '@/ui/variosRef.ts'

const CHIPS = 5
const enFila = variosRef(mostrarQueSigue, reposarLoMovido)
const CANALES = { mesa: 'dine_in', para_llevar: 'pickup', domicilio: 'delivery' } as const

export interface CatalogoProductosProps extends Catalogo {
  /** Decides which promotions are offered. */
  readonly modo: TipoPedidoRpc
  /** The ids of the favourites; null while they are being asked for. */
  readonly favoritos: readonly string[] | null
  readonly onProducto: (
    producto: ProductoCatalogo,
    proteina?: Proteina | null,
    armado?: ArmadoElegido,
  ) => void
  readonly onPromocion: SelectorPromocionProps['onPromotionSelected']
}

/** Moves the focus from the search straight to the products that it found, past everything that stands between them. */
function bajarALosProductos(evento: KeyboardEvent<HTMLElement>) {
  if (evento.key !== 'ArrowDown') return
  const producto = evento.currentTarget
    .closest('section')
    ?.querySelector<HTMLElement>('[role="grid"] [tabindex="0"]')
  if (!producto) return
  evento.preventDefault()
  producto.focus()
}

/** The menu under the cashier's fingers. */
export const CatalogoProductos = memo(function CatalogoProductos({
  categorias,
  productos,
  cargando,
  modo,
  favoritos,
  onProducto,
  onPromocion,
}: CatalogoProductosProps) {
  const { enLinea } = useConexion()
  const [elegida, setElegida] = useState<string | null>(null)
  const [busqueda, setBusqueda] = useState('')
  const [eligiendoProteina, setEligiendoProteina] = useState<ProductoCatalogo | null>(null)
  const [armando, setArmando] = useState<ProductoCatalogo | null>(null)
  const [promociones, setPromociones] = useState(false)
  const arrastre = useArrastre()
  const arrastreDestacados = useArrastre()

  const categoria = categorias.some(({ id }) => id === elegida)
    ? elegida
    : categoriaInicial(categorias, productos)
  // What was pressed or typed shows at once; the list follows when there is time for it.
  const escrito = normalizarBusqueda(busqueda.trim())
  const buscado = useDeferredValue(escrito)
  // Only the first menu does not wait: without a category it would open with all that there is, under the first one's name.
  const mostrada = useDeferredValue(categoria) ?? categoria
  const leyendo = cargando && productos.length === 0
  const destacados = useMemo(
    () => productos.filter(({ id }) => favoritos?.includes(id)).slice(0, CHIPS),
    [productos, favoritos],
  )

  const elegir = useCallback(
    (producto: ProductoCatalogo) => {
      if (producto.se_arma) {
        if (enLinea) setArmando(producto)
        else avisar.error('Lo que se arma a elección necesita internet.')
      } else if (producto.proteins && producto.proteins.length > 1) {
        setEligiendoProteina(producto)
      } else {
        onProducto(producto, producto.proteins?.[0])
      }
    },
    [enLinea, onProducto],
  )

  return (
    <section aria-label="Menú" className="flex min-h-0 min-w-0 flex-1 flex-col gap-3 p-3">
      <EntradaBusqueda
        aria-label="Buscar producto"
        limpiar="Borrar la búsqueda"
        placeholder="Buscar producto..."
        valor={busqueda}
        onCambio={setBusqueda}
        // Until the list shows what was typed last, the key would lead to the products of the search before.
        onKeyDown={buscado === escrito ? bajarALosProductos : undefined}
      />

      {(favoritos === null || (leyendo && favoritos.length > 0)) && (
        // Keeps the place of the favourites: coming later, they would push the dishes away from under the finger.
        <Esqueleto className="h-11 w-3/4 shrink-0 rounded-full" />
      )}
      <div ref={unaParada} className="contents">
        {destacados.length > 0 && (
          <div
            ref={enFila}
            className="-m-1 flex items-center gap-2 overflow-x-auto p-1 [scrollbar-width:none]"
            {...arrastreDestacados}
          >
            <span className="shrink-0 text-xs font-medium text-muted-foreground">Más vendidos</span>
            {destacados.map((producto) => (
              <button
                key={producto.id}
                type="button"
                onClick={() => elegir(producto)}
                className="flex min-h-11 shrink-0 items-center gap-2 rounded-full border bg-card px-3.5 text-sm font-medium hover:bg-accent"
              >
                {producto.name}
                <span className="text-xs text-muted-foreground tabular-nums">
                  {producto.proteins && 'Desde '}
                  {formatearMoneda(precioDesde(producto), 'corto')}
                </span>
              </button>
            ))}
          </div>
        )}

        <div
          ref={mostrarQueSigue}
          // Where there is room, people see all categories at once; part of a line tells that there are more.
          className="-mx-3 -my-1 flex shrink-0 scroll-px-10 gap-2 overflow-x-auto px-3 py-1 [scrollbar-width:none] md:max-h-[max(8rem,23dvh)] md:flex-wrap"
          {...arrastre}
        >
          <RequiereInternet activo={!enLinea}>
            <Button variant="slate" disabled={!enLinea} onClick={() => setPromociones(true)}>
              <Tag aria-hidden />
              Promos
            </Button>
          </RequiereInternet>
          {categorias.map(({ id, name }) => {
            const { icono: Icono, tinte } = aspectoCategoria(name)
            const activa = id === categoria && !busqueda.trim()
            return (
              <Button
                key={id}
                variant={activa ? 'default' : 'outline'}
                aria-pressed={activa}
                onClick={({ currentTarget }) => {
                  setElegida(id)
                  setBusqueda('')
                  // A category that is pressed where the bar fades comes into sight whole.
                  currentTarget.scrollIntoView({ behavior: 'smooth', block: 'nearest', inline: 'nearest' })
                }}
              >
                <Icono aria-hidden className={activa ? undefined : tinte} />
                {name}
              </Button>
            )
          })}
        </div>
      </div>

      {leyendo ? (
        <div
          role="status"
          aria-label="Cargando el menú"
          className="grid grid-cols-[repeat(auto-fill,minmax(9rem,1fr))] gap-2"
        >
          {Array.from({ length: 12 }, (_, lugar) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: they are all alike
            <Esqueleto key={lugar} className="h-24 rounded-xl" />
          ))}
        </div>
      ) : (
        <ListaProductos
          productos={productos}
          categorias={categorias}
          categoria={mostrada}
          buscado={buscado}
          alElegir={elegir}
        />
      )}

      {eligiendoProteina && (
        <DialogoProteina
          producto={eligiendoProteina}
          onElegir={(proteina) => {
            onProducto(eligiendoProteina, proteina)
            setEligiendoProteina(null)
          }}
          onCerrar={() => setEligiendoProteina(null)}
        />
      )}
      <DialogoArmado
        producto={armando}
        onCerrar={() => setArmando(null)}
        onConfirmar={(armado) => {
          if (armando) onProducto(armando, null, armado)
          setArmando(null)
        }}
      />
      <SelectorPromocion
        abierto={promociones}
        onCerrar={() => setPromociones(false)}
        mode={CANALES[modo]}
        onPromotionSelected={onPromocion}
      />
    </section>
  )
})
