import { Suspense } from 'react'
import { Outlet } from 'react-router'
import { useTemaDelSitio } from '@/site/useTemaDelSitio.ts'
import { PaginaCargando } from '@/ui/Cargando.tsx'

/** The frame of the restaurant's public site. */
export function ConsumerLayout() {
  useTemaDelSitio()
  return (
    <main className="grid min-h-dvh place-content-center">
      <Suspense fallback={<PaginaCargando />}>
        <Outlet />
      </Suspense>
    </main>
  )
}
