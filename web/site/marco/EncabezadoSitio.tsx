import { Menu, X } from 'lucide-react'
import { useRef, useState } from 'react'
import { Link, NavLink } from 'react-router'
import { LogoRestaurante } from '@/core/empresa/LogoRestaurante.tsx'
import { ENLACES_SITIO } from '@/site/enlacesSitio.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { CerrarConAtras } from '@/ui/CerrarConAtras.tsx'

/** The restaurant's name and the site's pages, always within reach. */
export function EncabezadoSitio({ oscuro }: { readonly oscuro: boolean }) {
  return (
    <header className="sticky top-0 z-30 border-b bg-background pt-[env(safe-area-inset-top)]">
      <Contenedor className="flex h-16 items-center gap-3 lg:h-20">
        <Link to="/" className="mr-auto flex h-11 min-w-0 items-center">
          <LogoRestaurante onDark={oscuro} className="h-9 w-auto max-w-44 lg:h-11" textClassName={NOMBRE} />
        </Link>
        <nav aria-label="Páginas del sitio" className="hidden lg:flex">
          {ENLACES_SITIO.map(({ texto, ruta }) => (
            <NavLink key={ruta} to={ruta} end className={`${ENLACE} h-11 px-3 text-sm`}>
              {texto}
            </NavLink>
          ))}
        </nav>
        <Link to="/menu" className="sitio-btn sitio-btn-primario min-h-11 shrink-0 px-5 text-sm">
          Ordenar
        </Link>
        <MenuDeTelefono oscuro={oscuro} />
      </Contenedor>
    </header>
  )
}

/** The browser's own dialog: it keeps the keyboard inside and closes with Escape, and weighs nothing. */
function MenuDeTelefono({ oscuro }: { readonly oscuro: boolean }) {
  const hoja = useRef<HTMLDialogElement>(null)
  const [abierta, setAbierta] = useState(false)
  function cerrar() {
    hoja.current?.close()
    setAbierta(false)
  }
  return (
    <>
      <button
        type="button"
        aria-label="Páginas del sitio"
        aria-haspopup="dialog"
        onClick={() => {
          hoja.current?.showModal()
          setAbierta(true)
        }}
        className={`${BOTON} lg:hidden`}
      >
        <Menu aria-hidden />
      </button>
      <dialog
        ref={hoja}
        aria-label="Páginas del sitio"
        onClose={() => setAbierta(false)}
        className="h-dvh max-h-none w-full max-w-none overscroll-contain bg-background px-5 pt-[env(safe-area-inset-top)] text-foreground open:animate-aparecer sm:px-8"
      >
        {abierta && <CerrarConAtras onAtras={cerrar} />}
        <div className="flex h-16 items-center justify-between">
          <LogoRestaurante onDark={oscuro} className="h-9 w-auto max-w-44" textClassName={NOMBRE} />
          <button type="button" aria-label="Cerrar" onClick={cerrar} className={BOTON}>
            <X aria-hidden />
          </button>
        </div>
        <nav aria-label="Páginas del sitio">
          {ENLACES_SITIO.map(({ texto, ruta }) => (
            <NavLink
              key={ruta}
              to={ruta}
              end
              onClick={cerrar}
              className={`${ENLACE} sitio-h min-h-15 border-b text-2xl last:border-0`}
            >
              {texto}
            </NavLink>
          ))}
        </nav>
      </dialog>
    </>
  )
}

/** In place of a logo; a long one takes two lines. */
const NOMBRE = 'line-clamp-2 text-base/tight wrap-anywhere lg:text-xl/tight'
const ENLACE = 'flex items-center font-medium hover:text-enfasis aria-[current=page]:text-enfasis'
const BOTON = '-mr-2.5 grid size-11 shrink-0 place-items-center'
