/*
 * Frames the console with a navigation bar and picks the page for the current address. The path
 * read from the router goes two ways: to the bar, which marks the current entry by it, and to the
 * content, which is keyed by it. The list of restaurants is the one page loaded lazily, so the
 * routes sit inside a Suspense boundary; the bar stays outside it and remains usable while that
 * code arrives. Who is signed in, and the way out, come from useAuth.
 */
import { LogOut } from 'lucide-react'
import { Suspense, useEffect } from 'react'
import { Link, Navigate, Route, Routes, useLocation } from 'react-router'
import { LogoPlataforma } from '@/core/empresa/LogoPlataforma.tsx'
import { ContenidoPantalla } from '@/core/marco/ContenidoPantalla.tsx'
import { cargaPerezosa } from '@/core/pantalla/cargaPerezosa.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { AdminsPlataforma } from '@/platform/console/AdminsPlataforma.tsx'
import { BitacoraPlataforma } from '@/platform/console/BitacoraPlataforma.tsx'
import { DetalleEmpresa } from '@/platform/console/DetalleEmpresa.tsx'
import { esActual, NAV_PLATAFORMA } from '@/platform/console/navPlataforma.ts'
import { ResumenPlataforma } from '@/platform/console/ResumenPlataforma.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { SaltarAlContenido } from '@/ui/SaltarAlContenido.tsx'
import { unirClases } from '@/ui/unirClases.ts'

// Its selector alone weighs as much as all other pages together.
const EmpresasPlataforma = cargaPerezosa(() => import('@/platform/console/EmpresasPlataforma.tsx'))

/** The frame around the console's pages: a bar at the side, or on top where there is no room beside them. */
export function MarcoPlataforma() {
  // Holds the path without its query, so a filter changed in the query neither changes the key
  // below nor remounts the page.
  const { pathname } = useLocation()
  // Effects run after the first render, so fetching the list's code does not hold up the frame.
  // The void matters: React takes whatever an effect returns for its cleanup, and this must return
  // nothing.
  useEffect(() => void EmpresasPlataforma.precargar(), [])
  // The key remounts the page whenever the path changes, so going from /plataforma/empresas/1 to
  // /plataforma/empresas/2 starts with fresh state although both match the same route. An unknown
  // path is sent to the summary with replace, so the back button does not lead to it again.
  return (
    <div className="flex min-h-dvh flex-col lg:pl-60">
      <SaltarAlContenido />
      <Barra ruta={pathname} />
      <ContenidoPantalla key={pathname}>
        <div className="mx-auto max-w-6xl">
          <Suspense fallback={<Cargando />}>
            <Routes>
              <Route path="/plataforma" element={<ResumenPlataforma />} />
              <Route path="/plataforma/empresas" element={<EmpresasPlataforma />} />
              <Route path="/plataforma/empresas/:id" element={<DetalleEmpresa />} />
              <Route path="/plataforma/admins" element={<AdminsPlataforma />} />
              <Route path="/plataforma/bitacora" element={<BitacoraPlataforma />} />
              <Route path="*" element={<Navigate to="/plataforma" replace />} />
            </Routes>
          </Suspense>
        </div>
      </ContenidoPantalla>
    </div>
  )
}

/**
 * One header serves both layouts through classes alone: it sticks to the top on narrow screens and
 * is a fixed column from lg on. A fixed element takes no room, so its lg:w-60 has to match the
 * lg:pl-60 of the frame. The exit button is rendered twice, and each layout hides one of the two.
 */
function Barra({ ruta }: { readonly ruta: string }) {
  const { user } = useAuth()
  return (
    <header className="sobre-oscuro z-30 flex flex-col bg-sidebar text-sidebar-foreground max-lg:sticky max-lg:top-0 lg:fixed lg:inset-y-0 lg:left-0 lg:w-60">
      <div className="flex h-14 items-center gap-3 px-4 lg:h-16 lg:px-6">
        <LogoPlataforma onDark className="h-5 w-auto lg:h-6" />
        <span className="min-w-0 truncate rounded-full bg-sidebar-accent px-2.5 py-0.5 text-xs font-medium text-sidebar-accent-foreground">
          Plataforma
        </span>
        <BotonSalir className="-mr-2 ml-auto lg:hidden" />
      </div>
      <nav aria-label="Principal" className="px-2 pb-1 lg:grow lg:px-3 lg:pt-2">
        <ul className="flex flex-wrap justify-between sm:justify-start sm:gap-2 lg:flex-col lg:gap-0.5">
          {NAV_PLATAFORMA.map(({ etiqueta, ruta: destino, icono: Icono }) => {
            // At /plataforma/empresas/7 this is true for Empresas and false for Resumen. When
            // false, aria-current becomes undefined and React leaves the attribute out.
            const actual = esActual(destino, ruta)
            return (
              <li key={destino}>
                <Link
                  to={destino}
                  aria-current={actual ? 'page' : undefined}
                  className={unirClases(
                    'flex items-center rounded-lg font-medium transition-colors hover:text-sidebar-accent-foreground',
                    'max-lg:h-13 max-lg:flex-col max-lg:justify-center max-lg:gap-1 max-lg:px-2 max-lg:text-xs sm:max-lg:px-4',
                    'lg:h-11 lg:gap-3 lg:px-3 lg:text-sm',
                    actual && 'bg-sidebar-accent text-sidebar-accent-foreground',
                  )}
                >
                  <Icono aria-hidden className="size-4.5 shrink-0" strokeWidth={1.75} />
                  {etiqueta}
                </Link>
              </li>
            )
          })}
        </ul>
      </nav>
      <div className="hidden border-t border-sidebar-border p-3 lg:block">
        <p className="truncate px-3 pb-1 text-xs" title={user?.email}>
          {user?.email}
        </p>
        <BotonSalir className="w-full" />
      </div>
    </header>
  )
}

function BotonSalir({ className }: { readonly className: string }) {
  // signOut is the click handler itself, so it is called with the event as its argument.
  const { signOut } = useAuth()
  return (
    <button
      type="button"
      onClick={signOut}
      className={unirClases(
        'flex h-11 items-center gap-3 rounded-lg px-3 text-sm font-medium transition-colors hover:bg-sidebar-accent hover:text-sidebar-accent-foreground',
        className,
      )}
    >
      <LogOut aria-hidden className="size-4.5 shrink-0" strokeWidth={1.75} />
      Salir
    </button>
  )
}
