/*
 * Draws the fixed bar of tabs at the lower edge of narrow screens. The path decides everything:
 * whether the bar appears, which tab is current, and where the marker above the tabs stands.
 */
import { House, type LucideIcon, Receipt, User, UtensilsCrossed } from 'lucide-react'
import { useLocation } from 'react-router'
import { EnlacePulsable } from '@/site/marco/EnlacePulsable.tsx'
import { RUTAS_SIN_BARRAS } from '@/site/marco/rutasSinBarras.ts'

interface Pestana {
  readonly texto: string
  readonly ruta: string
  readonly Icono: LucideIcon
}

/**
 * The marker and the tabs are each a quarter of the bar wide, so a change in the number of entries
 * needs both widths changed. Their order is the order on the screen.
 */
const PESTANAS_INFERIORES: readonly Pestana[] = [
  { texto: 'Inicio', ruta: '/', Icono: House },
  { texto: 'Menú', ruta: '/menu', Icono: UtensilsCrossed },
  { texto: 'Pedidos', ruta: '/mis-pedidos', Icono: Receipt },
  { texto: 'Cuenta', ruta: '/mi-cuenta', Icono: User },
]

/** The site's pages under a phone's thumb. */
export function NavInferior() {
  const { pathname } = useLocation()
  if (RUTAS_SIN_BARRAS.includes(pathname)) return null
  // A tab also covers the pages below it: `/menu/tacos` gives 1, and the marker moves by 100% of
  // its own width, to the second quarter. The added slash keeps `/menus` from counting as `/menu`,
  // and the home tab needs an exact match. Elsewhere the result is -1, with no marker and no
  // current tab.
  const activa = PESTANAS_INFERIORES.findIndex(
    ({ ruta }) => pathname === ruta || (ruta !== '/' && pathname.startsWith(`${ruta}/`)),
  )
  return (
    <nav
      aria-label="Navegación"
      className="fixed inset-x-0 bottom-0 z-30 border-t bg-background pb-[env(safe-area-inset-bottom)] md:hidden"
    >
      <div className="relative flex h-16">
        {activa >= 0 && (
          <span
            aria-hidden
            className="absolute -top-px left-0 grid w-1/4 justify-center transition-[translate] duration-300 ease-[cubic-bezier(0.22,1,0.36,1)]"
            style={{ translate: `${activa * 100}% 0` }}
          >
            <span className="h-0.75 w-8 rounded-full bg-enfasis" />
          </span>
        )}
        {PESTANAS_INFERIORES.map(({ texto, ruta, Icono }, lugar) => (
          <EnlacePulsable
            key={ruta}
            to={ruta}
            aria-current={lugar === activa ? 'page' : undefined}
            className="group flex w-1/4 flex-col items-center justify-center gap-1 text-xs font-medium text-muted-foreground aria-[current=page]:text-enfasis"
          >
            <Icono aria-hidden className="size-5.5 transition-[scale] group-aria-[current=page]:scale-112" />
            {texto}
          </EnlacePulsable>
        ))}
      </div>
    </nav>
  )
}
