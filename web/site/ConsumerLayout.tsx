import { Suspense } from 'react'
import { Outlet } from 'react-router'
import { PaginaCargando } from '@/ui/Cargando.tsx'

/** The frame of the restaurant's public site. */
export function ConsumerLayout() {
  return (
    <main className="grid min-h-dvh place-content-center">
      <Suspense fallback={<PaginaCargando />}>
        <Outlet />
      </Suspense>
    </main>
  )
}
