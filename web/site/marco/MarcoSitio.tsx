import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { enlaceDeLlamada, formatearTelefono } from '@/core/texto/telefono.ts'
import { useCart } from '@/site/carrito/useCart.ts'
import { BarraEnvioGratis } from '@/site/marco/BarraEnvioGratis.tsx'
import { EncabezadoSitio } from '@/site/marco/EncabezadoSitio.tsx'
import { InsigniaPlataforma } from '@/site/marco/InsigniaPlataforma.tsx'
import { NavInferior } from '@/site/marco/NavInferior.tsx'
import { PieSitio } from '@/site/marco/PieSitio.tsx'
import { CONTENIDO, SaltarAlContenido } from '@/ui/SaltarAlContenido.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface MarcoSitioProps {
  readonly oscuro: boolean
  readonly className?: string | undefined
  readonly children: ReactNode
}

/** What stands around every page of the site. Pages that stick something below the header find its height in `--alto`. */
export function MarcoSitio({ oscuro, className, children }: MarcoSitioProps) {
  const { company, contact } = useTenant()
  const telefono = contact.phone || contact.whatsapp
  const { count } = useCart()
  return (
    <div
      className={unirClases(
        'flex min-h-dvh flex-col [--alto:calc(--spacing(14)+1px+env(safe-area-inset-top))] md:[--alto:calc(--spacing(27)+1px)] xl:[--alto:calc(--spacing(20)+1px)]',
        // Room for what floats at the lower edge of a phone.
        count > 0
          ? 'max-md:pb-[calc(--spacing(36)+env(safe-area-inset-bottom))]'
          : 'max-md:pb-[calc(--spacing(18)+env(safe-area-inset-bottom))]',
        className,
      )}
    >
      <SaltarAlContenido />
      <BarraEnvioGratis />
      <EncabezadoSitio oscuro={oscuro} />
      {/* A short page stands in the middle; a long one takes the room that it needs. Half arrived it would jump up from there. */}
      <main
        id={CONTENIDO}
        tabIndex={-1}
        className="grid grow grid-cols-[minmax(0,1fr)] content-start has-[+footer]:content-center"
      >
        {children}
      </main>
      <footer className="grid justify-items-center text-center text-sm md:hidden">
        <nav aria-label="Pie de página" className="flex flex-wrap justify-center gap-x-6">
          {telefono && (
            <a href={enlaceDeLlamada(telefono)} className={ENLACE}>
              {formatearTelefono(telefono)}
            </a>
          )}
          <Link to="/contacto" className={ENLACE}>
            Contacto
          </Link>
          <Link to="/privacidad" className={ENLACE}>
            Privacidad
          </Link>
        </nav>
        <InsigniaPlataforma slug={company?.slug} oscuro={oscuro} />
      </footer>
      <PieSitio oscuro={oscuro} />
      <NavInferior />
    </div>
  )
}

const ENLACE = 'inline-flex min-h-11 items-center underline-offset-4 hover:underline'
