/*
 * Composes the staff frame from the person's role and the form of the window. The navigation
 * groups are worked out once and go to the sidebar or, where that is missing, to a sheet opened
 * from the header. The search likewise moves between the two. Call centre agents get neither, but
 * a single link in the header.
 */
import type { ReactNode } from 'react'
import { Link, useLocation } from 'react-router'
import { CampanaChecklists } from '@/core/marco/avisos/CampanaChecklists.tsx'
import { CentroAvisos } from '@/core/marco/avisos/CentroAvisos.tsx'
import { BuscadorPos } from '@/core/marco/buscador/BuscadorPos.tsx'
import { ContenidoPantalla } from '@/core/marco/ContenidoPantalla.tsx'
import { EnlaceInicio } from '@/core/marco/EnlaceInicio.tsx'
import { BarraLateral } from '@/core/marco/navegacion/BarraLateral.tsx'
import { HojaNavegacion } from '@/core/marco/navegacion/HojaNavegacion.tsx'
import { menuPorRol } from '@/core/marco/navegacion/menuPorRol.ts'
import { useSinBarra } from '@/core/marco/navegacion/useSinBarra.ts'
import { PiePanel } from '@/core/marco/PiePanel.tsx'
import { BotonTema } from '@/core/marco/perfil/BotonTema.tsx'
import { MenuUsuario } from '@/core/marco/perfil/MenuUsuario.tsx'
import { RecorridoPanel } from '@/core/marco/recorrido/RecorridoPanel.tsx'
import { SelectorSucursal } from '@/core/marco/SelectorSucursal.tsx'
import { SucursalDeLaPantalla } from '@/core/marco/SucursalDeLaPantalla.tsx'
import { useCuidarEnlaces } from '@/core/marco/useIrA.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { estilosBoton } from '@/ui/estilosBoton.ts'
import { SaltarAlContenido } from '@/ui/SaltarAlContenido.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { useMovil } from '@/ui/useMovil.ts'

/**
 * The frame around a staff screen. The screen keeps its place in the tree when the window changes its form, so that
 * turning a tablet loses nothing that was typed.
 */
export function Layout({ children }: { readonly children: ReactNode }) {
  const { role, user } = useAuth()
  // The two are independent: `movil` takes the branch selector and the theme button out of the
  // header, `sinBarra` replaces the sidebar.
  const movil = useMovil()
  const sinBarra = useSinBarra()
  const esAdmin = role === 'admin' || role === 'co_admin'
  // Without a menu there is neither sidebar nor sheet at any width, and the logo moves to the
  // header.
  const conMenu = role !== 'call_center'
  const grupos = menuPorRol(role, user?.email)
  // For other roles this is `false`, which React renders as nothing. Both admin roles have a menu,
  // so exactly one place takes the search: the sidebar as a bar, or the header as an icon.
  const buscador = esAdmin && (
    <div data-tour="buscador">
      <BuscadorPos role={role} email={user?.email} variante={sinBarra ? 'icono' : 'barra'} />
    </div>
  )

  // Parts that are left out still hold their position among the children, so React keeps
  // `ContenidoPantalla` mounted when the sidebar comes or goes; two separate trees would lose its
  // state. The left padding makes room for the sidebar and must keep the same condition.
  // `useCuidarEnlaces` is a hook, so its call must stay unconditional; its handler sees clicks in
  // the capture phase, before the links inside do.
  return (
    <div
      onClickCapture={useCuidarEnlaces()}
      className={unirClases('flex min-h-dvh flex-col', !sinBarra && conMenu && 'pl-60')}
    >
      <SaltarAlContenido />
      {!sinBarra && conMenu && <BarraLateral grupos={grupos}>{buscador}</BarraLateral>}
      <header className="@container sticky top-0 z-30 flex h-14 items-center gap-3 border-b bg-card pr-1 pl-4 md:h-16 md:px-6">
        {/* Under enlarged text the buttons leave the logo no room, and share what there is. */}
        {(sinBarra || !conMenu) && <EnlaceInicio className="max-w-40 @max-2xs:hidden" />}
        {!conMenu && <NavegacionPedidos />}
        <div className="ml-auto flex shrink-0 items-center md:gap-1 @max-2xs:[&_button]:max-w-[19cqw]">
          {sinBarra && buscador}
          {!movil && (
            <>
              <div data-tour="sucursal">
                <SelectorSucursal />
              </div>
              <BotonTema />
            </>
          )}
          <CentroAvisos />
          <CampanaChecklists />
          <div data-tour="perfil">
            <MenuUsuario />
          </div>
          {sinBarra && conMenu && <HojaNavegacion grupos={grupos} />}
        </div>
      </header>
      <ContenidoPantalla>
        <SucursalDeLaPantalla />
        {children}
      </ContenidoPantalla>
      <PiePanel />
      {esAdmin && <RecorridoPanel />}
    </div>
  )
}

/** Phone agents work on one screen, which leaves the whole width to the order. */
function NavegacionPedidos() {
  // Compared exactly: a deeper address below this one would not count as the current page.
  const actual = useLocation().pathname === '/pos/call-center'
  return (
    <nav aria-label="Principal">
      <Link
        to="/pos/call-center"
        aria-current={actual ? 'page' : undefined}
        className={estilosBoton({ variant: actual ? 'secondary' : 'ghost' })}
      >
        Pedidos
      </Link>
    </nav>
  )
}
