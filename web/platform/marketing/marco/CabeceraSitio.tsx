/*
 * Draws the sticky site header, with its links in a row on wide screens and behind a toggle button
 * on narrow ones. Two pieces of state drive it: whether the menu is open, and whether the page has
 * left its top. Either one gives the bar its opaque look, and a change of path or hash closes the
 * menu.
 */
import { clsx } from 'clsx'
import { Menu, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { Link, NavLink, useLocation } from 'react-router'
import { urlLogotipoPlataforma } from '@/core/tema/urlLogotipoPlataforma.ts'
import { BotonEnlace } from '@/platform/marketing/bloques/BotonEnlace.tsx'
import { LLAMADAS_ACCION, NAVEGACION_SITIO } from '@/platform/marketing/contenido/navegacionSitio.ts'
import { useDesplazado } from '@/platform/marketing/marco/useDesplazado.ts'

/**
 * Kept outside the component so its identity stays the same: `useDesplazado` subscribes again
 * whenever it gets a new function.
 */
const yaNoArriba = () => window.scrollY > 8

export function CabeceraSitio() {
  const { pathname, hash } = useLocation()
  const [abierto, setAbierto] = useState(false)
  const bajado = useDesplazado(yaNoArriba)

  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever follows a link is done with the menu.
  useEffect(() => setAbierto(false), [pathname, hash])

  // One list serves both the wide bar and the narrow menu, so a new entry shows up in both.
  // `NavLink` matches by path and ignores the hash, so on `/` a link such as `/#preguntas` would
  // count as active; the `#` test keeps such links from being coloured as the current page.
  const navegacion = NAVEGACION_SITIO.map(({ to, label }) => (
    <NavLink
      key={to}
      to={to}
      className={({ isActive }) =>
        clsx(
          'flex min-h-11 items-center rounded-lg px-3 font-medium decoration-2 underline-offset-8 hover:underline max-md:px-1 max-md:text-lg',
          isActive && !to.includes('#') && 'text-enfasis',
        )
      }
    >
      {label}
    </NavLink>
  ))

  // An open menu forces the background even at scroll 0, since its links would otherwise lie over
  // the page on a transparent bar.
  return (
    <header
      className={clsx(
        'sticky top-0 z-40 border-b transition-colors duration-200',
        bajado || abierto ? 'border-border bg-white/90 backdrop-blur-md' : 'border-transparent',
      )}
    >
      <div className="mx-auto flex h-[71px] max-w-7xl items-center justify-between px-5 sm:px-8">
        <Link to="/" aria-label="Tavrix, inicio" className="flex min-h-11 items-center">
          <img src={urlLogotipoPlataforma} alt="Tavrix" width={107} height={32} />
        </Link>
        <nav aria-label="Principal" className="hidden items-center gap-1 md:flex">
          {navegacion}
          <Link
            to="/pos"
            className="flex min-h-11 items-center px-3 font-medium decoration-2 underline-offset-8 hover:underline"
          >
            Entrar
          </Link>
          <BotonEnlace a="/registro" variante="oscuro" className="ml-2">
            {LLAMADAS_ACCION.principal}
          </BotonEnlace>
        </nav>
        <button
          type="button"
          aria-label={abierto ? 'Cerrar menú' : 'Abrir menú'}
          aria-expanded={abierto}
          onClick={() => setAbierto(!abierto)}
          className="-mr-2.5 grid size-11 place-content-center rounded-lg md:hidden"
        >
          {abierto ? <X aria-hidden /> : <Menu aria-hidden />}
        </button>
      </div>
      {abierto && (
        <nav aria-label="Menú" className="px-5 pt-1 pb-5 md:hidden">
          {navegacion}
          <div className="mt-4 grid grid-cols-2 gap-3">
            <BotonEnlace a="/pos" variante="contorno">
              Entrar
            </BotonEnlace>
            <BotonEnlace a="/registro">{LLAMADAS_ACCION.principal}</BotonEnlace>
          </div>
        </nav>
      )}
    </header>
  )
}
