import { ShoppingBag, User } from 'lucide-react'
import { Suspense } from 'react'
import { Link, NavLink, useLocation } from 'react-router'
import { LogoRestaurante } from '@/core/empresa/LogoRestaurante.tsx'
import { cargaPerezosa } from '@/core/pantalla/cargaPerezosa.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { ANCLA_CARRITO } from '@/site/carrito/anclaCarrito.ts'
import { useCart } from '@/site/carrito/useCart.ts'
import { enlacesSitio } from '@/site/enlacesSitio.ts'
import { GuiaAlRato } from '@/site/guia/GuiaAlRato.tsx'
import { pulsarConEspacio } from '@/site/marco/EnlacePulsable.tsx'
import { modosDePedir } from '@/site/pedidos/comoSePide.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/** Only whoever has signed in has this menu, and pays for its code. */
const MenuCuenta = cargaPerezosa(() => import('@/site/marco/MenuCuenta.tsx'))

/** The restaurant's name and the cart, always within reach; on wide screens the site's pages too. */
export function EncabezadoSitio({ oscuro }: { readonly oscuro: boolean }) {
  return (
    <header className="sticky top-0 z-30 border-b bg-background pt-[env(safe-area-inset-top)]">
      <div className="relative flex h-14 items-center justify-center px-16 md:hidden">
        <Logo oscuro={oscuro} />
        <BotonCarrito className="absolute inset-y-0 right-2 my-auto" />
      </div>
      <Contenedor className="hidden flex-wrap items-center gap-x-2 md:flex">
        <div className="flex h-16 min-w-40 flex-1 items-center xl:h-20">
          <Logo oscuro={oscuro} />
        </div>
        <nav
          aria-label="Páginas del sitio"
          className="order-last -mx-3 flex h-11 w-full pb-1 xl:order-none xl:mx-0 xl:w-auto xl:pb-0"
        >
          {enlacesSitio().map(({ texto, ruta }) => (
            <NavLink
              key={ruta}
              to={ruta}
              end={ruta === '/'}
              className="flex items-center px-3 text-sm font-medium hover:text-enfasis aria-[current=page]:text-enfasis"
            >
              {texto}
            </NavLink>
          ))}
        </nav>
        <Link to="/menu" className="sitio-btn sitio-btn-primario ml-2 min-h-11 shrink-0 px-5 text-sm">
          {modosDePedir() ? 'Ordenar' : 'Ver el menú'}
        </Link>
        <Cuenta />
        <BotonCarrito className="-mr-2.5" />
      </Contenedor>
      <GuiaAlRato />
    </header>
  )
}

function Logo({ oscuro }: { readonly oscuro: boolean }) {
  return (
    <Link to="/" className="flex h-11 min-w-0 items-center">
      {/* A long name, in place of a logo, takes two lines. */}
      <LogoRestaurante
        onDark={oscuro}
        className="h-9 w-auto max-w-44 xl:h-11"
        textClassName="line-clamp-2 text-center text-base/tight wrap-anywhere md:text-left xl:text-xl/tight"
      />
    </Link>
  )
}

/** Pages to which nobody wants to come back once he has signed in. */
const SIN_REGRESO = new Set(['/entrar', '/registro', '/restablecer'])

function Cuenta() {
  const { user } = useAuth()
  const { pathname, state } = useLocation()
  if (!user) {
    return (
      <Link
        to="/entrar"
        state={SIN_REGRESO.has(pathname) ? state : { desde: pathname }}
        className="flex h-11 items-center gap-2 px-3 text-sm font-medium hover:text-enfasis"
      >
        <User aria-hidden className="size-5" />
        Entrar
      </Link>
    )
  }
  return (
    <Suspense fallback={<span className="size-11" />}>
      <MenuCuenta />
    </Suspense>
  )
}

function BotonCarrito({ className }: { readonly className: string }) {
  const { count, setOpen } = useCart()
  return (
    // biome-ignore lint/a11y/useSemanticElements: a button does nothing until the scripts have run.
    <a
      // Pressed before the scripts have run, it leaves its mark in the address, by which the cart opens then.
      href={ANCLA_CARRITO}
      role="button"
      aria-label="Carrito"
      aria-haspopup="dialog"
      data-tour="carrito"
      onClick={(evento) => {
        evento.preventDefault()
        setOpen(true)
      }}
      onKeyDown={pulsarConEspacio}
      className={unirClases('relative grid size-11 shrink-0 place-items-center', className)}
    >
      <ShoppingBag aria-hidden />
      {count > 0 && (
        <span className="absolute top-0.5 right-0 grid h-5 min-w-5 place-items-center rounded-full sitio-lleno px-1 text-xs font-bold tabular-nums ring-2 ring-background">
          {count}
        </span>
      )}
    </a>
  )
}
