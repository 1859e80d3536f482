import { Flame } from 'lucide-react'
import {
  type ComponentProps,
  type Ref,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { FilaProducto } from '@/service/comanda/FilaProducto.tsx'
import { MAS_PEDIDOS, type SeccionMenu } from '@/service/comanda/seccionesDelMenu.ts'
import {
  ALTO_FILA,
  ALTO_TITULO,
  filasEntre,
  seccionALaVista,
  ubicarSecciones,
} from '@/service/comanda/ubicarSecciones.ts'
import { pixelesPorRem } from '@/ui/rejilla.ts'
import { reposarLoMovido } from '@/ui/reposarLoMovido.ts'
import { unaParada } from '@/ui/unaParada.ts'

const ANCHO_MINIMO = 19
/**
 * What is drawn beyond each edge, so that a quick finger never meets a gap: `RESERVA` at first, and never less than
 * this.
 */
const DE_MAS = 3 * ALTO_FILA
const RESERVA = 8 * ALTO_FILA
/** The space left above a section that was chosen. */
const AIRE_PX = 4

export interface ControlListaMenu {
  irA(id: string): void
}

interface ListaMenuProps
  extends Pick<ComponentProps<typeof FilaProducto>, 'onElegir' | 'onQuitar' | 'onNota'> {
  readonly secciones: readonly SeccionMenu[]
  readonly piezas: ReadonlyMap<string, number>
  /** The section that has come into sight. */
  readonly onSeccion: (id: string) => void
  readonly ref: Ref<ControlListaMenu>
}

/** The whole menu in one list, of which only the dishes in sight are drawn. */
export function ListaMenu({ secciones, piezas, onSeccion, ref, ...alPulsar }: ListaMenuProps) {
  const marco = useRef<HTMLDivElement>(null)
  const [vista, setVista] = useState(() => ({
    columnas: 1,
    arriba: 0,
    // Enough for a phone, before anything can be measured.
    abajo: window.innerHeight / pixelesPorRem() + DE_MAS,
  }))
  const { columnas, arriba, abajo } = vista
  const ubicadas = useMemo(() => ubicarSecciones(secciones, columnas), [secciones, columnas])
  const saltando = useRef(false)

  const medir = useEffectEvent(() => {
    if (!marco.current) return
    const rem = pixelesPorRem()
    const { clientWidth, clientHeight, scrollTop } = marco.current
    const caben = Math.max(1, Math.floor(clientWidth / rem / ANCHO_MINIMO))
    const desde = scrollTop / rem
    const hasta = desde + clientHeight / rem
    // Most steps of a scroll bring nothing that is not drawn.
    if (caben === columnas && arriba <= Math.max(0, desde - DE_MAS) && abajo >= hasta + DE_MAS) return
    setVista({ columnas: caben, arriba: desde - RESERVA, abajo: hasta + RESERVA })
  })
  const alDesplazar = useEffectEvent(() => {
    medir()
    // This scroll comes from a chosen section, which stays marked: the last ones never reach the upper edge.
    if (saltando.current) {
      saltando.current = false
      return
    }
    const seccion = marco.current && seccionALaVista(ubicadas, marco.current.scrollTop / pixelesPorRem())
    if (seccion) onSeccion(seccion.id)
  })
  useLayoutEffect(() => unaParada(marco.current), [])
  useLayoutEffect(() => {
    const elemento = marco.current
    if (!elemento) return
    const vigia = new ResizeObserver(() => medir())
    const seguir = () => alDesplazar()
    medir()
    vigia.observe(elemento)
    elemento.addEventListener('scroll', seguir, { passive: true })
    return () => {
      vigia.disconnect()
      elemento.removeEventListener('scroll', seguir)
    }
  }, [])

  useImperativeHandle(ref, () => ({
    irA(id) {
      const ubicada = ubicadas.find(({ seccion }) => seccion.id === id)
      if (!marco.current || !ubicada) return
      const antes = marco.current.scrollTop
      marco.current.scrollTop = ubicada.desde * pixelesPorRem() - AIRE_PX
      saltando.current = marco.current.scrollTop !== antes
    },
  }))

  return (
    <div
      ref={marco}
      // A dish that the keyboard leads to stops below its section's title and not under it.
      className="relative min-h-0 flex-1 scroll-pt-11 overflow-y-auto overscroll-contain px-3"
    >
      {ubicadas.map(({ seccion, desde, filas }) => {
        const [primera, ultima] = filasEntre({ desde, filas }, arriba, abajo)
        return (
          <section
            key={seccion.id}
            aria-label={seccion.name}
            className="relative"
            style={{ height: `${ALTO_TITULO + filas * ALTO_FILA}rem` }}
          >
            <h3
              className="sticky top-0 z-10 -mx-3 flex items-center gap-1.5 bg-background px-4 text-sm font-semibold"
              style={{ height: `${ALTO_TITULO}rem` }}
            >
              {seccion.id === MAS_PEDIDOS.id && <Flame aria-hidden className="size-4 text-enfasis" />}
              {seccion.titulo ?? (
                <>
                  {seccion.name}
                  <span className="font-normal text-muted-foreground tabular-nums">
                    {seccion.productos.length}
                  </span>
                </>
              )}
            </h3>
            <ul
              className="absolute inset-x-0 grid gap-x-2"
              style={{
                top: `${ALTO_TITULO + primera * ALTO_FILA}rem`,
                gridAutoRows: `${ALTO_FILA}rem`,
                gridTemplateColumns: `repeat(${columnas}, minmax(0, 1fr))`,
              }}
            >
              {seccion.productos.slice(primera * columnas, ultima * columnas).map((producto, i) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: where a dish runs out, the next one rests in its place; scrolling moves none
                <li key={primera * columnas + i} ref={reposarLoMovido} className="pb-2">
                  <FilaProducto
                    key={producto.id}
                    producto={producto}
                    piezas={piezas.get(producto.id) ?? 0}
                    {...alPulsar}
                  />
                </li>
              ))}
            </ul>
          </section>
        )
      })}
    </div>
  )
}
