/*
 * Shows one dish at its own address and puts it into the cart. The outer component settles
 * loading, failure and absence, and only then mounts the inner one, which holds what the buyer
 * chooses. From those choices botonAgregar works out, on each drawing, what the button says and
 * whether it may be pressed. A press and an address that ends in the anchor lead to the same
 * adding step, and both depend on the same readiness. The view is counted apart from all this,
 * once the dish is there.
 */
import { Minus, Plus } from 'lucide-react'
import { type ComponentProps, useEffect, useEffectEvent, useRef, useState } from 'react'
import { Link, useLocation, useNavigate, useParams } from 'react-router'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { monedaEmpresa } from '@/core/empresa/empresaActual.ts'
import { haptic } from '@/core/movil/appMovil.ts'
import { type EleccionArmado, eleccionArmado, estadoArmado, textoArmado } from '@/menu/armado/Armado.ts'
import { SelectorArmado } from '@/menu/armado/SelectorArmado.tsx'
import { useArmado } from '@/menu/armado/useArmado.ts'
import { rastrearEvento } from '@/site/analitica/rastrearEvento.ts'
import { letrasParaNota } from '@/site/carrito/Carrito.ts'
import { useCart } from '@/site/carrito/useCart.ts'
import { LecturaFallida } from '@/site/marco/LecturaFallida.tsx'
import { type ProductoPublico, precioAnterior, precioDesde, visibleEnWeb } from '@/site/menu/MenuPublico.ts'
import { BotonDePedido } from '@/site/pedidos/BotonDePedido.tsx'
import { modosDePedir } from '@/site/pedidos/comoSePide.ts'
import { botonAgregar } from '@/site/producto/botonAgregar.ts'
import { EleccionProteina } from '@/site/producto/EleccionProteina.tsx'
import { FotoDeFrente } from '@/site/producto/FotoDeFrente.tsx'
import { useProducto } from '@/site/producto/useProducto.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { seoDeProducto } from '@/site/seo/seoDeProducto.ts'
import { useSeo } from '@/site/seo/useSeo.ts'
import { Cargando } from '@/ui/Cargando.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'
import { useDeshabilitado } from '@/ui/useDeshabilitado.ts'

/** A dish by itself: what there is to choose, and the way into the cart. */
export default function ProductoDetalle() {
  const { id } = useParams()
  const { producto, abiertas, agotado, cargando, reintentar } = useProducto(id)
  // Stands above the early returns because hooks must run in the same order on each drawing; so it
  // is also called while there is no dish yet.
  useSeo(seoDeProducto(producto))
  if (cargando) {
    return (
      // As high as the dish will be, so that nothing on the page moves when it comes.
      <div className="sitio grid min-h-dvh content-start pt-32">
        <Cargando>Cargando platillo…</Cargando>
      </div>
    )
  }
  // Asked before the missing dish: a reading that failed may leave no dish either, and the buyer
  // would be told that it is gone from the menu instead of being offered another try.
  if (reintentar) return <LecturaFallida titulo="No pudimos cargar el platillo" onReintentar={reintentar} />
  if (!producto) {
    return (
      <Contenedor angosto className="sitio py-20 text-center">
        <h1 className="sitio-h sitio-h-seccion">Platillo no disponible</h1>
        <p className="sitio-texto mt-3 mb-8 text-lg">Puede que ya no esté en el menú.</p>
        <Link to="/menu" className="sitio-btn sitio-btn-primario">
          Ver el menú
        </Link>
      </Contenedor>
    )
  }
  // The key makes another dish a new component. Without it, going from one dish to the next on
  // this route would carry over the chosen protein, the options, the amount and the typed note.
  return <Platillo key={producto.id} producto={producto} abiertas={abiertas} agotado={agotado} />
}

/** Behind a dish's address it asks for one piece: "Agregar" was pressed before any script had run. */
const ANCLA_AGREGAR = '#agregar'

interface PlatilloProps {
  readonly producto: ProductoPublico
  readonly abiertas: readonly string[]
  readonly agotado: boolean
}

function Platillo({ producto, abiertas, agotado }: PlatilloProps) {
  const { name, description, etiqueta } = producto
  useVista(producto)
  const { add, items } = useCart()
  // The options are read apart from the dish, so name and price are drawn before they come.
  const {
    data: armado,
    isError,
    refetch,
  } = useArmado(producto.id, (platillo) => visibleEnWeb(platillo, abiertas))
  const [eleccion, setEleccion] = useState<EleccionArmado>({})
  const [cantidad, setCantidad] = useState(1)
  // The field keeps it by itself: what was typed before the scripts came is there without another drawing.
  const nota = useRef<HTMLTextAreaElement>(null)

  // What the buyer puts together has no protein of its own, here as at the till.
  const proteinas = producto.se_arma ? undefined : producto.proteins
  // Keeps the id and not the protein, so that the price comes from the list as it is now; an id no
  // longer in the list counts as nothing chosen.
  const [elegida, setElegida] = useState<string>()
  // A single protein counts as chosen without a press; with two or more, nothing is chosen until
  // the buyer does it.
  const proteina = proteinas?.length === 1 ? proteinas[0] : proteinas?.find(({ id }) => id === elegida)
  const faltaProteina = proteinas !== undefined && !proteina
  // Only a missing price falls back to the dish's own; a protein priced 0 keeps its 0.
  const precio = proteina?.price ?? producto.price
  // While the protein is open, the page shows what precioDesde gives, with "Desde" before it. Once
  // one of 110 is chosen, 110 is shown, and with an amount of 2 the button gets 220.
  const mostrado = faltaProteina ? precioDesde(producto) : precio
  const anterior = precioAnterior(producto, mostrado)
  // True for a dish that is put together while its options are not here, be it that they are
  // loading or that they failed. It must hold the button back: agregar takes a missing armado for
  // a plain dish and would add this one without any options.
  const porSaber = producto.se_arma && !armado

  const enLinea = modosDePedir() !== ''
  // A null armado means two things here, a plain dish or options not yet known; botonAgregar
  // cannot tell them apart, which is why porSaber is joined to its answer further down.
  const boton = botonAgregar({
    enLinea,
    faltaProteina,
    armado: armado ? estadoArmado(armado, eleccion) : null,
    importe: precio * cantidad,
    agotado,
  })

  // Makes no check of its own that the choice is complete; the button and the anchor both go by
  // listo before they come here.
  function agregar(): void {
    void haptic('light')
    // Where there is no ordering online the field is not drawn, the ref stays null and the note
    // goes along as undefined.
    const notas = nota.current?.value
    if (!armado) {
      add(producto, cantidad, notas, proteina)
      return
    }
    const { reglas, opciones } = armado
    add(producto, cantidad, notas, undefined, {
      texto: textoArmado(reglas, opciones, eleccion),
      eleccion: eleccionArmado(opciones, eleccion),
    })
    // Only the options start afresh. The amount and the text of the note stay, and another press
    // takes them along again.
    setEleccion({})
  }

  const listo = boton.listo && !porSaber
  const { hash, pathname, search } = useLocation()
  const ir = useNavigate()
  // As an effect event it sees listo and the choices of the latest drawing, while the effect below
  // runs only when the hash changes, not with each choice.
  const agregarLoPulsado = useEffectEvent(() => {
    if (listo) agregar()
    // The anchor goes whether or not something was added. If it stayed, reloading the page would
    // add the dish again; once it is gone, a later press on the same anchor is a change of hash
    // again. Replacing leaves no entry with the anchor to go back to.
    ir({ pathname, search }, { replace: true })
  })
  useEffect(() => {
    if (hash === ANCLA_AGREGAR) agregarLoPulsado()
  }, [hash])

  return (
    <article className="sitio min-h-dvh md:mx-auto md:grid md:w-full md:max-w-6xl md:grid-cols-2 md:items-start md:gap-8 md:px-8 md:pt-8 lg:gap-12">
      <FotoDeFrente producto={producto} />
      <div>
        <div className="grid gap-8 px-5 pt-5 pb-8 sm:px-8 md:gap-6 md:px-0 md:pt-0 md:pb-2">
          <header className="grid justify-items-start gap-3">
            <h1 className="sitio-h sitio-h-seccion wrap-anywhere">{name}</h1>
            {etiqueta && (
              <span className="rounded-full border border-current px-3 py-1 text-sm font-semibold">
                {etiqueta}
              </span>
            )}
            {description && <p className="sitio-texto text-lg text-pretty">{description}</p>}
            <p className="flex items-baseline gap-3 text-2xl font-semibold tabular-nums">
              <span>
                {faltaProteina && <span className="text-lg font-normal">Desde </span>}
                {formatearImporte(mostrado)}
              </span>
              {anterior !== null && (
                <s className="text-lg font-normal text-muted-foreground">
                  <span className="sr-only">antes </span>
                  {formatearImporte(anterior)}
                </s>
              )}
            </p>
          </header>
          {proteinas && (
            <EleccionProteina proteinas={proteinas} elegida={proteina?.id} onElegir={setElegida} />
          )}
          {armado && (
            <div>
              <h2 className="sr-only">Opciones</h2>
              <SelectorArmado {...armado} eleccion={eleccion} onCambio={setEleccion} />
            </div>
          )}
          {porSaber &&
            (isError ? (
              <EstadoFallido titulo="No pudimos cargar las opciones" onReintentar={() => void refetch()} />
            ) : (
              <Cargando>Cargando las opciones…</Cargando>
            ))}
          {enLinea && (
            <>
              <label data-tour="nota" className="grid gap-3">
                <span className="sitio-h text-lg">Nota para la cocina</span>
                <textarea
                  ref={nota}
                  name="nota"
                  rows={3}
                  maxLength={letrasParaNota(items)}
                  placeholder="Ej: sin aguacate, extra picante, bien dorado…"
                  className="w-full rounded-xl border border-input bg-card px-4 py-3 text-base placeholder:text-muted-foreground"
                />
              </label>
              <div className="flex items-center justify-between gap-4">
                <h2 className="sitio-h text-lg">Cantidad</h2>
                <span className="flex items-center rounded-full border">
                  <Paso
                    etiqueta="Quitar uno"
                    disabled={cantidad <= 1}
                    onClick={() => setCantidad(cantidad - 1)}
                  >
                    <Minus aria-hidden />
                  </Paso>
                  <output
                    aria-label="Cantidad"
                    className="min-w-8 text-center text-lg font-semibold tabular-nums"
                  >
                    {cantidad}
                  </output>
                  {/* Where the server has drawn it, a press would count nothing. */}
                  <Paso
                    etiqueta="Agregar uno"
                    disabled={!globalThis.document}
                    onClick={() => setCantidad(cantidad + 1)}
                  >
                    <Plus aria-hidden />
                  </Paso>
                </span>
              </div>
            </>
          )}
        </div>
        {/* In sight whatever there is to choose; on a phone above the tabs of its lower edge. */}
        <div className="sticky bottom-[calc(--spacing(16)+env(safe-area-inset-bottom))] z-10 border-t bg-background px-4 py-3 md:bottom-0 md:border-0 md:px-0 md:pt-4 md:pb-8">
          <BotonDePedido data-tour="agregar" disabled={!listo} onClick={agregar} ancla={ANCLA_AGREGAR}>
            {boton.texto}
          </BotonDePedido>
        </div>
      </div>
    </article>
  )
}

/**
 * The label is required because the icon inside is hidden from screen readers, which leaves the
 * button no other name.
 */
interface PasoProps extends Pick<ComponentProps<'button'>, 'disabled' | 'onClick' | 'children'> {
  readonly etiqueta: string
}

/**
 * The faded look hangs on aria-disabled and not on the disabled attribute, so it depends on what
 * useDeshabilitado hands back.
 */
function Paso({ etiqueta, disabled, onClick, children }: PasoProps) {
  return (
    <button
      type="button"
      aria-label={etiqueta}
      {...useDeshabilitado({ disabled, onClick })}
      className="grid size-12 place-items-center rounded-full hover:bg-accent aria-disabled:opacity-40"
    >
      {children}
    </button>
  )
}

/** Counts that somebody looked at the dish, once. */
function useVista({ id, name, price }: ProductoPublico): void {
  // Takes name and price from the latest drawing, though the effect runs again only for another
  // id. A price of 0 or none spreads to nothing, so the event then has no value at all.
  const rastrear = useEffectEvent(() =>
    rastrearEvento('ViewContent', {
      content_type: 'product',
      content_ids: [id],
      content_name: name,
      ...(price && { value: price }),
      currency: monedaEmpresa(),
    }),
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies: another dish is another view.
  useEffect(() => rastrear(), [id])
}
