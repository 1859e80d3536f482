/*
 * Leads from the list of today's promotions to a finished set of products. Choosing a promotion
 * swaps the list for a second dialog, which goes through the promotion's slots in order and shows
 * the products that fit the current one. Each product tapped opens one of two further dialogs, and
 * their answer is added to the slot. When the last slot is full, the picks are handed over as
 * parallel lists and the selector closes. Going back or closing earlier drops all picks, as they
 * live in the state of the second dialog.
 */
import { useQuery } from '@tanstack/react-query'
import { ArrowLeft, Check, SearchX, Tag, TicketPercent } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { Foto } from '@/core/imagenes/Foto.tsx'
import { tiposDePedido } from '@/core/pedidos/tiposDePedido.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { normalizarBusqueda } from '@/core/texto/normalizarBusqueda.ts'
import { esTresPorDos, llevaYPaga } from '@/menu/promociones/Promocion.ts'
import type { CanalPromocion } from '@/menu/promociones/promocionVigente.ts'
import type { ProductoCatalogo } from '@/pos/catalogo/ProductoCatalogo.ts'
import { useCatalogo } from '@/pos/catalogo/useCatalogo.ts'
import { DialogoArmado } from '@/pos/promocion/DialogoArmado.tsx'
import { DialogoProductoPromocion } from '@/pos/promocion/DialogoProductoPromocion.tsx'
import { cabeEnRanura, leerPromociones, type PromocionDelDia } from '@/pos/promocion/leerPromociones.ts'
import type { HechoCon } from '@/pos/ticket/repartirPromocion.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { EntradaBusqueda } from '@/ui/EntradaBusqueda.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { RejillaVirtual } from '@/ui/RejillaVirtual.tsx'
import { unaParada } from '@/ui/unaParada.ts'
import { unirClases } from '@/ui/unirClases.ts'

/**
 * The dine-in label comes after the spread so that it replaces the general one; before it, the
 * general label would win.
 */
const CANALES: Readonly<Record<CanalPromocion, string>> = {
  ...tiposDePedido,
  dine_in: 'En sucursal',
}

/**
 * Product, note and making stay together in one record while picking goes on, and are split into
 * separate lists at the very end. That way they cannot get out of step.
 */
interface Eleccion {
  readonly producto: ProductoCatalogo
  readonly nota: string
  readonly hecho: HechoCon
}

export interface SelectorPromocionProps {
  readonly abierto: boolean
  /**
   * Called on cancelling and also after a finished promotion, right after onPromotionSelected.
   */
  readonly onCerrar: () => void
  readonly mode: CanalPromocion
  /** The products in the order in which they were picked, with a note for each, and what it is made with. */
  readonly onPromotionSelected: (
    promocion: PromocionDelDia,
    productos: readonly ProductoCatalogo[],
    notas: readonly string[],
    hechos: readonly HechoCon[],
  ) => void
}

/** Finds today's promotions and has their products picked, slot by slot. */
export function SelectorPromocion({ abierto, mode, ...resto }: SelectorPromocionProps) {
  // Made anew at every opening: another channel has other promotions, and so has another hour.
  return abierto && <Eligiendo key={mode} mode={mode} {...resto} />
}

function Eligiendo({ onCerrar: cerrar, mode, onPromotionSelected }: Omit<SelectorPromocionProps, 'abierto'>) {
  // Null shows the list, a promotion shows its slots. Setting it back to null unmounts the second
  // dialog, and with it the products picked so far.
  const [promocion, setPromocion] = useState<PromocionDelDia | null>(null)
  // The channel is part of the key, so promotions read for one channel are not shown for another.
  const { data, isPending, isError, isFetching, refetch } = useQuery({
    queryKey: ['promociones-del-dia', mode],
    // The hour is taken inside this call, so the list holds for the moment of reading and not for
    // each later render.
    queryFn: () => leerPromociones(mode),
    // An hour ago another promotion may have been on.
    gcTime: 0,
  })

  // Tested before the state of the query, so a later read that fails does not interrupt the
  // picking. A promotion that no product is linked to has no participants here, and a slot that
  // demands a participant then accepts nothing.
  if (promocion) {
    return (
      <EleccionDeProductos
        promocion={promocion}
        participantes={data?.participantes.get(promocion.id)}
        onVolver={() => setPromocion(null)}
        onCerrar={cerrar}
        onCompleta={(elegidos) => {
          // The three lists are mapped from the same array, so the same index means the same pick
          // in each. The receiver relies on this order to match notes and makings to products.
          onPromotionSelected(
            promocion,
            elegidos.map(({ producto }) => producto),
            elegidos.map(({ nota }) => nota),
            elegidos.map(({ hecho }) => hecho),
          )
          cerrar()
        }}
      />
    )
  }
  // A list already read is shown even if a newer read failed, because its length is tested before
  // the error. "No hay promociones" is left for a read that succeeded and came back empty.
  return (
    <Dialogo abierto onCambio={cerrar} titulo="Promociones" descripcion={CANALES[mode]} ancho="grande">
      {isPending ? (
        <div role="status" aria-label="Cargando" className="grid gap-2">
          <Esqueleto className="h-24 rounded-xl" />
          <Esqueleto className="h-24 rounded-xl" />
        </div>
      ) : data?.promociones.length ? (
        <ul ref={unaParada} className="grid gap-2 sm:grid-cols-2">
          {data.promociones.map((opcion) => (
            <li key={opcion.id}>
              <button
                type="button"
                onClick={() => setPromocion(opcion)}
                className="grid size-full content-start gap-2 rounded-xl border bg-card p-4 text-left hover:bg-accent"
              >
                <span className="flex items-start justify-between gap-3">
                  <span className="font-semibold">{opcion.name}</span>
                  <span className="shrink-0 font-semibold text-enfasis tabular-nums">
                    {esTresPorDos(opcion)
                      ? llevaYPaga(opcion.ranuras)
                      : formatearMoneda(opcion.price, 'corto')}
                  </span>
                </span>
                {opcion.description && (
                  <span className="line-clamp-2 text-sm text-muted-foreground">{opcion.description}</span>
                )}
                <span className="flex flex-wrap gap-1.5">
                  {opcion.ranuras.map(({ id, quantity, item_label }) => (
                    <Insignia key={id}>
                      {quantity}x {item_label}
                    </Insignia>
                  ))}
                </span>
              </button>
            </li>
          ))}
        </ul>
      ) : isError ? (
        <EstadoFallido
          titulo="No se pudieron leer las promociones"
          onReintentar={refetch}
          reintentando={isFetching}
        />
      ) : (
        <EstadoVacio icono={TicketPercent} titulo="No hay promociones hoy a esta hora" />
      )}
    </Dialogo>
  )
}

interface EleccionDeProductosProps {
  readonly promocion: PromocionDelDia
  /**
   * Ids of the products linked to the promotion. Undefined matters only for slots that demand a
   * participant.
   */
  readonly participantes: ReadonlySet<string> | undefined
  readonly onVolver: () => void
  readonly onCerrar: () => void
  /**
   * Receives one flat list, slot after slot, once every slot has its quantity.
   */
  readonly onCompleta: (elegidos: readonly Eleccion[]) => void
}

function EleccionDeProductos({
  promocion,
  participantes,
  onVolver,
  onCerrar,
  onCompleta,
}: EleccionDeProductosProps) {
  const { enLinea } = useConexion()
  const { currentBranchId } = useBranch()
  const { productos } = useCatalogo(currentBranchId)
  // One inner list for each slot reached, the last being the one that is filled now. With slots of
  // 2 and 1 it goes from [[]] to [[a]] and then to [[a, b], []]. The third pick completes the
  // promotion and is handed over without being stored here.
  const [elegidos, setElegidos] = useState<readonly (readonly Eleccion[])[]>([[]])
  const [busqueda, setBusqueda] = useState('')
  // The product tapped but not yet added. Its se_arma decides which of the two dialogs opens, and
  // closing that dialog sets this to null without a pick.
  const [anotando, setAnotando] = useState<ProductoCatalogo | null>(null)
  // The position of the slot follows from the number of lists, so there is no second counter to
  // keep in step.
  const lugar = elegidos.length - 1
  // Undefined when the promotion has no slot at this position, which the early return further down
  // deals with.
  const ranura = promocion.ranuras[lugar]
  const deEsta = elegidos[lugar] ?? []

  // Keeps the products that fit the slot and whose name contains the search. Both sides are
  // normalised, or they could differ in form alone. A blank search matches every name. The slot is
  // tested inside because this runs before the early return.
  const candidatos = useMemo(() => {
    const buscado = normalizarBusqueda(busqueda.trim())
    return productos.filter(
      (producto) =>
        ranura &&
        cabeEnRanura(ranura, producto, participantes) &&
        normalizarBusqueda(producto.name).includes(buscado),
    )
  }, [productos, participantes, ranura, busqueda])
  // Stands after the last hook: React needs the same hooks in the same order at each render, so it
  // cannot move further up.
  if (!ranura) return null

  // Takes the answer of either dialog and decides where to go: stay in the slot, open the next
  // one, or finish.
  function agregar(nota: string, hecho: HechoCon): void {
    if (!anotando || !ranura) return
    // Products are not checked for repeats, so the same one may be picked twice in a slot, and
    // each pick counts towards the quantity. The mark "Seleccionado" informs and does not block.
    const nuevos = [...deEsta, { producto: anotando, nota, hecho }]
    // Puts the longer list in place of the last one. Both arrays are new, as React would not
    // notice a change made inside the old ones.
    const todos = [...elegidos.slice(0, -1), nuevos]
    setAnotando(null)
    // With a quantity of 2, the first pick gives 1 < 2 and the slot stays open; the description
    // then reads "Selecciona 1 de 2".
    if (nuevos.length < ranura.quantity) {
      // The search is left as it is, so the next product of the same slot can come from the same
      // results.
      setElegidos(todos)
    } else if (todos.length < promocion.ranuras.length) {
      // The next slot may offer quite different products, and the old search could hide them all.
      setBusqueda('')
      // The empty list added at the end is what moves on to the next slot.
      setElegidos([...todos, []])
    } else {
      // Flattened in slot order, and by order of picking within each slot: [[a, b], [c]] becomes
      // [a, b, c].
      onCompleta(todos.flat())
    }
  }

  return (
    <Dialogo
      abierto
      onCambio={onCerrar}
      titulo={ranura.item_label}
      ancho="grande"
      descripcion={`Selecciona ${ranura.quantity - deEsta.length} de ${ranura.quantity}`}
      pie={
        <Button variant="outline" onClick={onCerrar}>
          Cancelar
        </Button>
      }
    >
      <div className="flex h-[60dvh] flex-col gap-3">
        <div className="flex items-center gap-2">
          <BotonIcono icono={ArrowLeft} etiqueta="Volver a las promociones" onClick={onVolver} />
          <EntradaBusqueda
            autoFocus
            aria-label="Buscar producto"
            placeholder="Buscar producto..."
            valor={busqueda}
            onCambio={setBusqueda}
            className="flex-1"
          />
        </div>
        <div aria-hidden className="flex gap-1.5">
          {promocion.ranuras.map(({ id }, orden) => (
            <span
              key={id}
              className={unirClases(
                'h-1.5 flex-1 rounded-full bg-muted',
                orden < lugar && 'bg-enfasis',
                orden === lugar && 'bg-enfasis/40',
              )}
            />
          ))}
        </div>
        {candidatos.length > 0 ? (
          <RejillaVirtual
            key={ranura.id}
            etiqueta="Productos"
            elementos={candidatos}
            clave={({ id }) => id}
            altoFila={6}
            anchoMinimo={15}
            alElegir={setAnotando}
            className="min-h-0 flex-1"
          >
            {({ id, name, image_url }) => (
              <span className="flex h-full items-center gap-3">
                <span className="grid size-14 shrink-0 place-items-center overflow-hidden rounded-lg bg-muted text-muted-foreground">
                  <Foto url={image_url} medida={320} repuesto={<Tag aria-hidden className="size-5" />} />
                </span>
                <span className="grid gap-1">
                  <span className="line-clamp-2 font-medium">{name}</span>
                  {deEsta.some(({ producto }) => producto.id === id) && (
                    <span className="flex items-center gap-1 text-xs text-success">
                      <Check aria-hidden className="size-3.5" />
                      Seleccionado
                    </span>
                  )}
                </span>
              </span>
            )}
          </RejillaVirtual>
        ) : (
          <EstadoVacio
            icono={SearchX}
            titulo={busqueda.trim() ? 'Sin resultados' : 'No hay productos disponibles'}
            texto={!enLinea && 'Necesita internet'}
          />
        )}
      </div>
      <DialogoArmado
        producto={anotando?.se_arma ? { id: anotando.id, name: anotando.name } : null}
        onCerrar={() => setAnotando(null)}
        onConfirmar={({ texto, piezas }) => agregar(texto, { piezas })}
      />
      {anotando && !anotando.se_arma && (
        <DialogoProductoPromocion
          producto={anotando}
          conPrecio={esTresPorDos(promocion)}
          onAgregar={agregar}
          onCerrar={() => setAnotando(null)}
        />
      )}
    </Dialogo>
  )
}
