/*
 * Draws the site footer: brand and support address, three columns of links, and a legal line with
 * the current year. The columns come from a constant in this module, while the support address and
 * the company name are read from shared content. The only state is the year, kept in `Anio` so
 * that its update redraws that text and not the whole footer.
 */
import { useEffect, useState } from 'react'
import { Link } from 'react-router'
import { datosSoporte } from '@/core/dominio/datosSoporte.ts'
import { DATOS_LEGALES } from '@/platform/marketing/contenido/datosDeMuestra.ts'
import { enlaceCorreoSoporte } from '@/platform/marketing/contenido/enlacesSoporte.ts'
import { LLAMADAS_ACCION } from '@/platform/marketing/contenido/navegacionSitio.ts'
import wordmarkBlanco from '@/platform/marketing/marco/tavrix-wordmark-blanco.png?no-inline'

/**
 * Each link is a pair of text and path, and `as const` keeps it a fixed pair for the destructuring
 * in `PieSitio`. The path is also the React key, so it may not appear twice within one column.
 * Paths with a hash depend on an element with that id on the target page: `/empresa#equipo` needs
 * the `equipo` section.
 */
const COLUMNAS = [
  {
    titulo: 'Producto',
    enlaces: [
      ['Funciones', '/funciones'],
      ['Preguntas frecuentes', '/#preguntas'],
      ['Descargar Tavrix Caja', '/descargas'],
      [LLAMADAS_ACCION.principal, '/registro'],
    ],
  },
  {
    titulo: 'Módulos',
    enlaces: [
      ['Caja y punto de venta', '/funciones#caja'],
      ['Cocina en pantalla', '/funciones#cocina'],
      ['Tienda en línea', '/funciones#tienda'],
      ['Club de lealtad', '/funciones#lealtad'],
      ['Reparto', '/funciones#reparto'],
    ],
  },
  {
    titulo: 'Empresa',
    enlaces: [
      ['Sobre Tavrix', '/empresa'],
      ['Caso Pelkor Sushi', '/casos/pelkor-sushi'],
      ['Equipo', '/empresa#equipo'],
      ['Contacto', '/empresa#contacto'],
      ['Entrar a mi cuenta', '/pos'],
    ],
  },
] as const

/**
 * The wordmark import carries `?no-inline`, which makes Vite emit the image as its own file
 * instead of a data URL; that way `loading="lazy"` has a download to put off.
 */
export function PieSitio() {
  return (
    <footer className="sobre-oscuro bg-noche text-white/75">
      <div className="mx-auto max-w-7xl px-5 pt-16 pb-8 sm:px-8">
        <div className="grid gap-12 lg:grid-cols-[1.4fr_2fr]">
          <div>
            <img src={wordmarkBlanco} alt="Tavrix" width={134} height={40} loading="lazy" />
            <p className="mt-5 max-w-sm leading-relaxed">
              El punto de venta para restaurantes que une caja, cocina, pedidos en línea, lealtad, reparto e
              inventario.
            </p>
            <a
              href={enlaceCorreoSoporte()}
              className="mt-2 inline-flex min-h-11 items-center font-medium text-white underline decoration-white/35 underline-offset-4 hover:decoration-brasa"
            >
              {datosSoporte().email}
            </a>
          </div>
          <div className="grid grid-cols-2 gap-x-6 gap-y-10 sm:grid-cols-3">
            {COLUMNAS.map(({ titulo, enlaces }) => (
              <div key={titulo}>
                <h2 className="font-sans font-semibold text-base text-white tracking-normal">{titulo}</h2>
                <ul className="mt-2">
                  {enlaces.map(([texto, a]) => (
                    <li key={a}>
                      <Link to={a} className="inline-flex min-h-10 items-center hover:text-white">
                        {texto}
                      </Link>
                    </li>
                  ))}
                </ul>
              </div>
            ))}
          </div>
        </div>
        <div className="mt-14 flex flex-wrap items-center gap-x-8 gap-y-2 border-white/15 border-t pt-6 text-sm">
          <p>
            © <Anio /> {DATOS_LEGALES.razonSocial}
          </p>
          <nav aria-label="Legal" className="flex gap-6">
            <Link to="/terminos" className="inline-flex min-h-11 items-center hover:text-white">
              Términos
            </Link>
            <Link to="/privacidad" className="inline-flex min-h-11 items-center hover:text-white">
              Privacidad
            </Link>
          </nav>
          <p className="lg:ml-auto">Para restaurantes que trabajan en español.</p>
        </div>
      </div>
    </footer>
  )
}

/** The first view has the year in which the page was built: another one would not fit what was drawn beforehand. */
function Anio() {
  const [anio, setAnio] = useState(import.meta.env.VITE_ANIO ?? '')
  // Effects run only in the browser, after the first render has matched the prepared HTML. A page
  // built in 2025 and opened in 2026 thus starts with 2025 and then changes to 2026, by the
  // visitor's clock.
  useEffect(() => setAnio(String(new Date().getFullYear())), [])
  return anio
}
