/*
 * Draws the footer of wide screens from the tenant's data: logo and tagline, address and contact
 * links, the site's pages, and a closing row with the year and the platform's badge. Details that
 * the restaurant has not given are left out rather than shown empty.
 */
import { Link } from 'react-router'
import { enlaceWhatsApp } from '@/core/empresa/enlaceWhatsApp.ts'
import { LogoRestaurante } from '@/core/empresa/LogoRestaurante.tsx'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { enlaceSeguro } from '@/core/enlaces/enlaceSeguro.ts'
import { enlaceDeLlamada, formatearTelefono } from '@/core/texto/telefono.ts'
import { enlacesSitio } from '@/site/enlacesSitio.ts'
import { InsigniaPlataforma } from '@/site/marco/InsigniaPlataforma.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'

/** How to reach the restaurant, on every page of a wide screen. */
export function PieSitio({ oscuro }: { readonly oscuro: boolean }) {
  const { company, branding, contact } = useTenant()
  // The WhatsApp number stands in when the phone is missing or empty. The same value is used to
  // call and, formatted, to be read.
  const telefono = contact.phone || contact.whatsapp
  // Joins only what is there: a street and "Puebla" are parted by a comma, while a city alone
  // stands without one.
  const direccion = [contact.address, contact.city].filter(Boolean).join(', ')
  // The entries keep their order on the screen. One whose link comes out empty is skipped when
  // they are drawn, so a restaurant without Instagram shows no dead link.
  const redes = [
    { nombre: 'WhatsApp', enlace: enlaceWhatsApp() },
    { nombre: 'Instagram', enlace: enlaceSeguro(contact.instagram, { red: 'instagram' }) },
    { nombre: 'Facebook', enlace: enlaceSeguro(contact.facebook, { red: 'facebook' }) },
  ]
  // Hidden below the `md` width, where `MarcoSitio` shows a shorter footer of its own up to that
  // same width. Both breakpoints have to change together, or a screen gets two footers or none.
  return (
    <footer className="hidden border-t bg-muted text-sm md:block">
      <Contenedor className="grid gap-10 py-12 md:grid-cols-[1.4fr_1fr_1fr] md:py-16">
        <div>
          <LogoRestaurante onDark={oscuro} className="h-11 w-auto max-w-48" />
          {branding.tagline && (
            <p className="mt-4 max-w-xs text-pretty text-muted-foreground">{branding.tagline}</p>
          )}
        </div>
        <address className="grid content-start gap-1 text-muted-foreground not-italic">
          {direccion && <p className="mb-2 max-w-xs text-pretty">{direccion}</p>}
          {telefono && (
            <a href={enlaceDeLlamada(telefono)} className={ENLACE}>
              {formatearTelefono(telefono)}
            </a>
          )}
          {redes.map(
            ({ nombre, enlace }) =>
              enlace && (
                <a key={nombre} href={enlace} target="_blank" rel="noopener noreferrer" className={ENLACE}>
                  {nombre}
                </a>
              ),
          )}
        </address>
        <nav aria-label="Pie de página" className="grid grid-cols-2 content-start gap-x-6 gap-y-1">
          {[...enlacesSitio(), { texto: 'Privacidad', ruta: '/privacidad' }].map(({ texto, ruta }) => (
            <Link key={ruta} to={ruta} className={ENLACE}>
              {texto}
            </Link>
          ))}
        </nav>
      </Contenedor>
      <Contenedor className="flex flex-wrap items-center justify-between gap-4 border-t py-6 text-muted-foreground">
        <p>
          © {new Date().getFullYear()} {company?.name}
        </p>
        <InsigniaPlataforma slug={company?.slug} oscuro={oscuro} />
      </Contenedor>
    </footer>
  )
}

/**
 * Unlike the class of the same name in `MarcoSitio`, this one makes each link a full row, as the
 * columns here need.
 */
const ENLACE = 'flex min-h-9 items-center text-foreground hover:text-enfasis'
