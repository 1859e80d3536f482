import { Suspense, useEffect, useEffectEvent, useLayoutEffect } from 'react'
import { Outlet, useLocation, useNavigationType } from 'react-router'
import { capturarCuponDeUrl } from '@/core/sitio/cupon.ts'
import { quitarPrimeraVista } from '@/core/sitio/paginaServida.ts'
import { useAnaliticaPaginas } from '@/site/analitica/useAnaliticaPaginas.ts'
import { MarcoSitio } from '@/site/marco/MarcoSitio.tsx'
import { useTemaDelSitio } from '@/site/useTemaDelSitio.ts'
import { PaginaCargando } from '@/ui/Cargando.tsx'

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
  useLayoutEffect(() => {
    if (listo) quitarPrimeraVista()
  }, [listo])
  return (
    <>
      {!listo && (
        <div className="fixed inset-0">
          <PaginaCargando />
        </div>
      )}
      <MarcoSitio oscuro={oscuro} className={listo ? undefined : 'invisible'}>
        <Pagina key={pathname} />
      </MarcoSitio>
    </>
  )
}

function Pagina() {
  const llegada = useNavigationType()
  const alLlegar = useEffectEvent(() => {
    // On the way back (`POP`) the browser itself finds the place where the visitor was.
    if (llegada !== 'POP') window.scrollTo(0, 0)
  })
  useEffect(() => alLlegar(), [])
  return (
    <Suspense fallback={<PaginaCargando />}>
      <Outlet />
    </Suspense>
  )
}
