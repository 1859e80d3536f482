import { LogOut } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useNavigate } from 'react-router'
import { CampanaChecklists } from '@/core/marco/avisos/CampanaChecklists.tsx'
import { ContenidoPantalla, SaltarAlContenido } from '@/core/marco/ContenidoPantalla.tsx'
import { EnlaceInicio } from '@/core/marco/EnlaceInicio.tsx'
import { MenuRapido } from '@/core/marco/MenuRapido.tsx'
import { PiePanel } from '@/core/marco/PiePanel.tsx'
import { SelectorSucursal } from '@/core/marco/SelectorSucursal.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { Button } from '@/ui/Button.tsx'

interface MobileLayoutProps {
  /** The screen's main heading. */
  readonly title?: string
  readonly children: ReactNode
}

/** The compact frame, for those who work on the phone in their hand. */
export function MobileLayout({ title, children }: MobileLayoutProps) {
  return (
    <div className="flex min-h-dvh flex-col">
      <SaltarAlContenido />
      <header className="sticky top-0 z-30 flex h-14 items-center gap-3 border-b bg-card px-3">
        <EnlaceInicio className="max-w-20 sm:max-w-32" />
        {title && (
          <h1 className="line-clamp-2 border-l pl-3 text-sm/tight font-semibold sm:text-base">{title}</h1>
        )}
        <div className="ml-auto flex shrink-0 items-center">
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

function BotonSalir() {
  const { signOut } = useAuth()
  const navegar = useNavigate()
  const [saliendo, setSaliendo] = useState(false)

  async function salir() {
    setSaliendo(true)
    await signOut()
    navegar('/pos')
  }

  return (
    <Button variant="ghost" ocupado={saliendo} onClick={salir} aria-label="Salir" className="px-3">
      {!saliendo && <LogOut aria-hidden />}
      <span className="hidden sm:inline">Salir</span>
    </Button>
  )
}
