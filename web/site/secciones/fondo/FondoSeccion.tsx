import type { ReactNode } from 'react'
import type { EstiloSeccion } from '@/site/documento/DocumentoSitio.ts'
import { tieneFondoPropio, tonoSeccion } from '@/site/documento/fondoSeccion.ts'
import { CapaFondoSeccion } from '@/site/secciones/fondo/CapaFondoSeccion.tsx'

interface FondoSeccionProps {
  readonly estilo: EstiloSeccion | undefined
  readonly children: ReactNode
}

/** Lays a section on a background of its own, if it has one. The stylesheet fits the texts to it. */
export function FondoSeccion({ estilo, children }: FondoSeccionProps) {
  if (!estilo || !tieneFondoPropio(estilo)) return children
  return (
    <div
      data-sitio-fondo={estilo.fondo}
      data-sitio-tono={tonoSeccion(estilo)}
      className="relative isolate overflow-hidden"
    >
      <CapaFondoSeccion estilo={estilo} capaPorOmision={estilo.fondo === 'color' ? 0 : 40} />
      {children}
    </div>
  )
}
