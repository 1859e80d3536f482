import { memo, type ReactNode } from 'react'
import { LogoRestaurante } from '@/core/empresa/LogoRestaurante.tsx'
import { BotonSalir } from '@/core/marco/BotonSalir.tsx'
import { MenuRapido } from '@/core/marco/MenuRapido.tsx'
import { SelectorSucursal } from '@/core/marco/SelectorSucursal.tsx'
import { useCuidarEnlaces } from '@/core/marco/useIrA.ts'
import { useLlegada } from '@/core/marco/useLlegada.ts'
import { useTitulo } from '@/core/pantalla/useTitulo.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { LugarDePendientes } from '@/ui/LugarDePendientes.tsx'

interface MarcoCajaProps {
  /** Must be the same element while nothing in it changes: the header is drawn with it, and not with every tap. */
  readonly acciones: ReactNode
  readonly children: ReactNode
}

/** The till fills the window: nothing of it is scrolled away while somebody waits at the counter. */
export function MarcoCaja({ acciones, children }: MarcoCajaProps) {
  useTitulo('Punto de Venta')
  useLlegada()
  return (
    <div
      onClickCapture={useCuidarEnlaces()}
      data-avisa-sin-red
      className="flex h-dvh flex-col overflow-hidden"
    >
      <Cabecera acciones={acciones} />
      <main className="relative flex min-h-0 flex-1 flex-col">{children}</main>
    </div>
  )
}

const Cabecera = memo(function Cabecera({ acciones }: Pick<MarcoCajaProps, 'acciones'>) {
  const { user } = useAuth()
  return (
    <header className="flex min-h-14 shrink-0 flex-wrap items-center gap-2 border-b bg-card px-2 py-1 sm:px-3 md:gap-3">
      <LogoRestaurante
        className="h-8 w-auto max-w-28 object-contain object-left max-sm:hidden"
        textClassName="line-clamp-1 max-w-40 text-base max-sm:hidden"
      />
      {/* On a tablet its room is for the words of a dropped line: a second row would push the whole till down. */}
      <h1 className="border-l pl-3 text-sm font-semibold whitespace-nowrap max-xl:sr-only">Punto de Venta</h1>
      <div className="ml-auto flex min-w-0 flex-wrap items-center justify-end gap-1 md:gap-2">
        <SelectorSucursal />
        <LugarDePendientes />
        {acciones}
        <MenuRapido />
        <span className="max-w-44 truncate text-sm text-muted-foreground max-2xl:hidden">{user?.email}</span>
        <BotonSalir />
      </div>
    </header>
  )
})
