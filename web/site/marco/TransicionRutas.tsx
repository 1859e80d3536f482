import {
  Activity,
  type ReactNode,
  Suspense,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { useLocation, useOutlet } from 'react-router'
import { capturarCuponDeUrl } from '@/core/sitio/cupon.ts'
import { LimiteErrorPagina } from '@/site/marco/LimiteErrorPagina.tsx'
import { useAlturaDePagina } from '@/site/marco/useAlturaDePagina.ts'
import { PaginaCargando } from '@/ui/Cargando.tsx'
import { enfocarTitulo } from '@/ui/enfocarTitulo.ts'

const SALIDA_MS = 220

/**
 * Lets one page go before the next one comes. That one is drawn out of sight meanwhile, with its code on the way.
 * `children` come once there is a page.
 */
export function TransicionRutas({ children }: { readonly children: ReactNode }) {
  const { pathname, search } = useLocation()
  const pagina = useOutlet()
  const [mostrada, setMostrada] = useState({ ruta: pathname, pagina, primera: true })
  const saliendo = mostrada.ruta !== pathname
  const mostrar = useEffectEvent(() => setMostrada({ ruta: pathname, pagina, primera: false }))
  const colocar = useAlturaDePagina()

  useEffect(() => capturarCuponDeUrl(search), [search])
  useEffect(() => {
    if (!saliendo) return
    const quieto = matchMedia('(prefers-reduced-motion: reduce)').matches
    const reloj = setTimeout(() => mostrar(), quieto ? 0 : SALIDA_MS)
    return () => clearTimeout(reloj)
  }, [saliendo])
  // The browser itself finds the place on the page that was opened first.
  useLayoutEffect(() => {
    if (!mostrada.primera) colocar()
  }, [mostrada, colocar])

  const paginas = saliendo ? [mostrada, { ruta: pathname, pagina }] : [{ ruta: pathname, pagina }]
  return paginas.map(({ ruta, pagina }) => (
    <Activity key={ruta} mode={ruta === mostrada.ruta ? 'visible' : 'hidden'}>
      <div
        className={
          saliendo
            ? '-translate-y-2 opacity-0 transition-[opacity,translate] duration-220 ease-[cubic-bezier(0.22,1,0.36,1)]'
            : mostrada.primera
              ? undefined
              : 'animate-[sitio-llegar_0.22s_cubic-bezier(0.22,1,0.36,1)]'
        }
      >
        <LimiteErrorPagina>
          <Suspense fallback={<PaginaCargando />}>
            {pagina}
            {children}
            {!mostrada.primera && <Llegada />}
          </Suspense>
        </LimiteErrorPagina>
      </div>
    </Activity>
  ))
}

/** Comes with a page, once that is seen: whoever listens is told of it, and the keyboard goes on there. */
function Llegada() {
  const marca = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    const pagina = marca.current?.parentElement
    if (!pagina?.contains(document.activeElement)) enfocarTitulo(pagina?.querySelector('h1'))
  }, [])
  return <span ref={marca} hidden />
}
