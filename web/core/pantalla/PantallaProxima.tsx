import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { SeccionProxima } from '@/core/pantalla/SeccionProxima.tsx'

/** Keeps the place of a screen that is still being made. */
export function PantallaProxima({ titulo }: { readonly titulo: string }) {
  return (
    <>
      <PageHeader titulo={titulo} />
      <SeccionProxima />
    </>
  )
}
