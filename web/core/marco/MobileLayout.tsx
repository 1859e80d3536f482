/*
 * Composes a single header bar, the screen and a footer for narrow windows. There is no sidebar:
 * `MenuRapido` leads to the other screens and `BotonSalir` signs out. The title serves both as the
 * visible heading and for `useTitulo`.
 */
import type { ReactNode } from 'react'
import { CampanaChecklists } from '@/core/marco/avisos/CampanaChecklists.tsx'
import { BotonSalir } from '@/core/marco/BotonSalir.tsx'
import { ContenidoPantalla } from '@/core/marco/ContenidoPantalla.tsx'
import { EnlaceInicio } from '@/core/marco/EnlaceInicio.tsx'
import { MenuRapido } from '@/core/marco/MenuRapido.tsx'
import { PiePanel } from '@/core/marco/PiePanel.tsx'
import { SelectorSucursal } from '@/core/marco/SelectorSucursal.tsx'
import { useCuidarEnlaces } from '@/core/marco/useIrA.ts'
import { useTitulo } from '@/core/pantalla/useTitulo.ts'
import { LugarDePendientes } from '@/ui/LugarDePendientes.tsx'
import { SaltarAlContenido } from '@/ui/SaltarAlContenido.tsx'

interface MobileLayoutProps {
  /** The screen's main heading. */
  readonly title?: string
  /**
   * Controls of the screen itself, placed before the branch selector. Left out, their margins go
   * too.
   */
  readonly acciones?: ReactNode
  readonly children: ReactNode
}

/** The compact frame, for those who work on the phone in their hand. */
export function MobileLayout({ title, acciones, children }: MobileLayoutProps) {
  // Called without a title as well, since a hook may not be skipped; only the heading is left out
  // then.
  useTitulo(title ?? '')
  // Up to 22rem, which is 352 pixels at a font size of 16, the logo is hidden and the title drops
  // the border and padding that set it apart.
  return (
    <div onClickCapture={useCuidarEnlaces()} className="flex min-h-dvh flex-col">
      <SaltarAlContenido />
      <header className="sticky top-0 z-30 flex h-14 items-center gap-3 border-b bg-card px-3">
        {/* Where there is room for one of them, it is the title. */}
        <EnlaceInicio className="max-w-32 min-w-16 max-[22rem]:hidden" />
        {title && (
          <h1 className="line-clamp-2 min-[24rem]:min-w-min border-l pl-3 max-[22rem]:border-0 max-[22rem]:pl-0 text-sm/tight font-semibold sm:text-base">
            {title}
          </h1>
        )}
        <div className="ml-auto flex shrink-0 items-center">
          <LugarDePendientes />
          {acciones && <div className="mx-1 sm:mr-2">{acciones}</div>}
          <SelectorSucursal />
          <CampanaChecklists />
          <MenuRapido />
          <BotonSalir />
        </div>
      </header>
      <ContenidoPantalla>{children}</ContenidoPantalla>
      <PiePanel />
    </div>
  )
}
