import type { ReactNode } from 'react'
import { useContextoSitio } from '@/site/secciones/ContextoSitio.ts'

/** Tells whoever edits the site what will stand here; visitors never see it. */
export function AvisoVistaPrevia({ children }: { readonly children: ReactNode }) {
  if (!useContextoSitio().preview) return null
  return <p className="sitio-texto sitio-r border border-dashed border-current p-5 text-sm">{children}</p>
}
