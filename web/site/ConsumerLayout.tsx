import { Suspense, useEffect, useEffectEvent, useLayoutEffect } from 'react'
import { Outlet, useLocation, useNavigationType } from 'react-router'
import { capturarCuponDeUrl } from '@/core/sitio/cupon.ts'
import { useAnaliticaPaginas } from '@/site/analitica/useAnaliticaPaginas.ts'
import { EncabezadoSitio } from '@/site/marco/EncabezadoSitio.tsx'
import { PieSitio } from '@/site/marco/PieSitio.tsx'
import { useTemaDelSitio } from '@/site/useTemaDelSitio.ts'
import { PaginaCargando } from '@/ui/Cargando.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/** The frame of the restaurant's public site. */
export function ConsumerLayout() {
  const { oscuro, listo } = useTemaDelSitio()
  const { pathname, search } = useLocation()
  useAnaliticaPaginas()
  useEffect(() => capturarCuponDeUrl(search), [search])
  useLayoutEffect(() => {
    const { dataset } = document.documentElement
    dataset.site = 'consumer'
    return () => {
      delete dataset.site
    }
  }, [])
  return (
    <>
      {!listo && (
        <div className="fixed inset-0">
          <PaginaCargando />
        </div>
      )}
      <div className={unirClases('flex min-h-dvh flex-col', !listo && 'invisible')}>
        <EncabezadoSitio oscuro={oscuro} />
        <Pagina key={pathname} />
        <PieSitio oscuro={oscuro} />
      </div>
    </>
  )
}

function Pagina() {
  const llegada = useNavigationType()
  const alLlegar = useEffectEvent(() => {
    // Going back, the browser finds the place where the visitor was.
    if (llegada !== 'POP') window.scrollTo(0, 0)
  })
  useEffect(() => alLlegar(), [])
  return (
    // A short page stands in the middle; a long one takes the room that it needs.
    <main className="grid grow grid-cols-[minmax(0,1fr)] content-center">
      <Suspense fallback={<PaginaCargando />}>
        <Outlet />
      </Suspense>
    </main>
  )
}
