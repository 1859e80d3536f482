/*
 * Lays out the fixed side column: the home link on top, the optional search below it, then the
 * groups, and the platform's signature at the foot.
 */
import type { ReactNode } from 'react'
import { FirmaPlataforma } from '@/core/empresa/FirmaPlataforma.tsx'
import { EnlaceInicio } from '@/core/marco/EnlaceInicio.tsx'
import type { GrupoNavPos } from '@/core/marco/navegacion/gruposNavPos.ts'
import { Navegacion } from '@/core/marco/navegacion/Navegacion.tsx'

interface BarraLateralProps {
  readonly grupos: readonly GrupoNavPos[]
  /** The search, for those who have one. */
  readonly children?: ReactNode
}

/** The navigation of wide screens, at the left edge. */
export function BarraLateral({ grupos, children }: BarraLateralProps) {
  // Being fixed, the column takes no room in the page flow, so the layout around it must leave its
  // width (w-60) free. Without children the padded wrapper is left out too.
  return (
    <nav
      aria-label="Principal"
      className="sobre-oscuro fixed inset-y-0 left-0 z-40 flex w-60 flex-col bg-sidebar text-sidebar-foreground"
    >
      <div className="px-5 pt-2.5 pb-2">
        <EnlaceInicio onDark />
      </div>
      {children && <div className="px-3 pb-1">{children}</div>}
      <Navegacion grupos={grupos} />
      <div className="border-t border-sidebar-border px-6 py-3.5 text-xs">
        <FirmaPlataforma prefix="Hecho con" />
      </div>
    </nav>
  )
}
