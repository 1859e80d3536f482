import type { ReactNode } from 'react'
import { EncabezadoSitio } from '@/site/marco/EncabezadoSitio.tsx'
import { PieSitio } from '@/site/marco/PieSitio.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface MarcoSitioProps {
  readonly oscuro: boolean
  readonly className?: string | undefined
  readonly children: ReactNode
}

/** What stands around every page of the site. */
export function MarcoSitio({ oscuro, className, children }: MarcoSitioProps) {
  return (
    <div className={unirClases('flex min-h-dvh flex-col', className)}>
      <EncabezadoSitio oscuro={oscuro} />
      {/* A short page stands in the middle; a long one takes the room that it needs. */}
      <main className="grid grow grid-cols-[minmax(0,1fr)] content-center">{children}</main>
      <PieSitio oscuro={oscuro} />
    </div>
  )
}
