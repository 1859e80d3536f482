// biome-ignore-all lint/a11y/useSemanticElements: a table lays out every row itself, and here most are not drawn
// biome-ignore-all lint/a11y/useFocusableInteractive: the keyboard goes to the button within the cell
import {
  type KeyboardEvent,
  memo,
  type ReactNode,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { flushSync } from 'react-dom'
import { destinoDeTecla, filasALaVista, pixelesPorRem } from '@/ui/rejilla.ts'
import { reposarLoMovido } from '@/ui/reposarLoMovido.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface RejillaVirtualProps<Elemento> {
  readonly etiqueta: string
  readonly elementos: readonly Elemento[]
  readonly clave: (elemento: Elemento) => string
  /** The height of a row in rem, like the text inside; the same for all. */
  readonly altoFila: number
  /**
   * The least width of a column, in rem; there are as many columns as fit. Left out, the elements stand one below the
   * other.
   */
  readonly anchoMinimo?: number
  readonly alElegir: (elemento: Elemento) => void
  /** Classes of the grid. They have to give it a height, such as `min-h-0 flex-1`, since it scrolls by itself. */
  readonly className?: string
  readonly claseElemento?: string
  /** What an element shows; the first words are its name for a screen reader. */
  readonly children: (elemento: Elemento) => ReactNode
}

const SIN_MEDIR = { columnas: 1, desde: 0, hasta: 0 }

/**
 * Thousands of things to press, of which only those in sight are drawn. The Tab key reaches one of them and the
 * arrows lead to the others. To begin at the top again, as after choosing another category, give it another `key`.
 */
export function RejillaVirtual<Elemento>({
  etiqueta,
  elementos,
  clave,
  altoFila,
  anchoMinimo,
  alElegir,
  className,
  claseElemento,
  children,
}: RejillaVirtualProps<Elemento>) {
  const marco = useRef<HTMLDivElement>(null)
  const [{ columnas, desde, hasta }, setVista] = useState(SIN_MEDIR)
  const [enfocado, setEnfocado] = useState(0)
  const total = elementos.length
  const filas = Math.ceil(total / columnas)
  const actual = Math.min(enfocado, total - 1)

  const medir = useEffectEvent(() => {
    if (!marco.current) return
    const { clientWidth, clientHeight, scrollTop } = marco.current
    const caben = anchoMinimo ? Math.max(1, Math.floor(clientWidth / (anchoMinimo * pixelesPorRem()))) : 1
    const nueva = {
      columnas: caben,
      ...filasALaVista({
        desplazamiento: scrollTop,
        alto: clientHeight,
        altoFila: altoFila * pixelesPorRem(),
        filas: Math.ceil(total / caben),
      }),
    }
    // Most steps of a scroll bring no new row.
    setVista((vista) =>
      vista.columnas === nueva.columnas && vista.desde === nueva.desde && vista.hasta === nueva.hasta
        ? vista
        : nueva,
    )
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: a shorter list scrolls back by itself, and would show nothing until it tells
  useLayoutEffect(() => medir(), [total, altoFila, anchoMinimo])
  useLayoutEffect(() => {
    const elemento = marco.current
    if (!elemento) return
    const vigia = new ResizeObserver(() => medir())
    const alDesplazar = () => medir()
    vigia.observe(elemento)
    elemento.addEventListener('scroll', alDesplazar, { passive: true })
    return () => {
      vigia.disconnect()
      elemento.removeEventListener('scroll', alDesplazar)
    }
  }, [])

  function alTeclear(evento: KeyboardEvent) {
    if (!marco.current || evento.ctrlKey || evento.metaKey || evento.altKey) return
    const { clientHeight } = marco.current
    const filasPorPagina = Math.max(1, Math.floor(clientHeight / (altoFila * pixelesPorRem())))
    const destino = destinoDeTecla(evento.key, actual, { total, columnas, filasPorPagina })
    if (destino === null) return
    evento.preventDefault()
    flushSync(() => setEnfocado(destino))
    const boton = marco.current.querySelector<HTMLElement>('[tabindex="0"]')
    boton?.focus({ preventScroll: true })
    boton?.scrollIntoView({ block: 'nearest' })
  }

  const dibujadas = Array.from({ length: Math.max(0, Math.min(hasta, filas) - desde) }, (_, i) => desde + i)
  // The element with the focus stays drawn, however far it is scrolled away: otherwise the focus would be lost with it.
  const filaActual = Math.floor(actual / columnas)
  if (total > 0 && !dibujadas.includes(filaActual)) {
    if (filaActual < desde) dibujadas.unshift(filaActual)
    else dibujadas.push(filaActual)
  }

  const clase = unirClases(
    `size-full overflow-hidden rounded-xl border bg-card px-3 py-2 text-left text-sm transition-colors select-none
     hover:bg-accent focus-visible:-outline-offset-2 active:bg-accent`,
    claseElemento,
  )

  return (
    <div
      ref={marco}
      role="grid"
      aria-label={etiqueta}
      aria-rowcount={filas}
      onKeyDown={alTeclear}
      className={unirClases('relative overflow-y-auto overscroll-contain', className)}
    >
      <div role="presentation" style={{ height: `${filas * altoFila}rem` }} />
      {dibujadas.map((fila) => (
        <div
          key={fila}
          ref={reposarLoMovido}
          role="row"
          aria-rowindex={fila + 1}
          className="absolute inset-x-0 grid gap-2 pb-2"
          style={{
            top: `${fila * altoFila}rem`,
            height: `${altoFila}rem`,
            gridTemplateColumns: `repeat(${columnas}, minmax(0, 1fr))`,
          }}
        >
          {elementos.slice(fila * columnas, (fila + 1) * columnas).map((elemento, columna) => {
            const indice = fila * columnas + columna
            return (
              <Celda
                key={clave(elemento)}
                elemento={elemento}
                indice={indice}
                conTabulador={indice === actual}
                alEnfocar={setEnfocado}
                alElegir={alElegir}
                className={clase}
              >
                {children}
              </Celda>
            )
          })}
        </div>
      ))}
    </div>
  )
}

interface CeldaProps<Elemento>
  extends Pick<RejillaVirtualProps<Elemento>, 'alElegir' | 'className' | 'children'> {
  readonly elemento: Elemento
  readonly indice: number
  readonly conTabulador: boolean
  readonly alEnfocar: (indice: number) => void
}

/** A press moves the focus: only the two cells that this concerns are drawn again, not the whole menu. */
const Celda = memo(function Celda<Elemento>({
  elemento,
  indice,
  conTabulador,
  alEnfocar,
  alElegir,
  className,
  children,
}: CeldaProps<Elemento>) {
  return (
    <div role="gridcell" className="min-h-0">
      <button
        type="button"
        tabIndex={conTabulador ? 0 : -1}
        onFocus={() => alEnfocar(indice)}
        onClick={() => alElegir(elemento)}
        className={className}
      >
        {children(elemento)}
      </button>
    </div>
  )
}) as <Elemento>(propiedades: CeldaProps<Elemento>) => ReactNode
