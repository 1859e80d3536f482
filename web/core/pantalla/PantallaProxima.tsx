import { CookingPot } from 'lucide-react'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'

/** Keeps the place of a screen that is still being made. */
export function PantallaProxima({ titulo }: { readonly titulo: string }) {
  return (
    <>
      <PageHeader titulo={titulo} />
      <EstadoVacio icono={CookingPot} titulo="La estamos preparando" texto="Muy pronto estará lista." />
    </>
  )
}
