import type { ReactNode } from 'react'
import { useTenant } from '@/core/empresa/useTenant.ts'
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
  const { company } = useTenant()
  const { count } = useCart()
  return (
    <div
      className={unirClases(
        'flex min-h-dvh flex-col [--alto:calc(3.5rem+1px+env(safe-area-inset-top))] md:[--alto:calc(6.75rem+1px)] xl:[--alto:calc(5rem+1px)]',
        // Room for what floats at the lower edge of a phone.
        count > 0
          ? 'max-md:pb-[calc(9rem+env(safe-area-inset-bottom))]'
          : 'max-md:pb-[calc(4.5rem+env(safe-area-inset-bottom))]',
        className,
      )}
    >
      <SaltarAlContenido />
      <BarraEnvioGratis />
      <EncabezadoSitio oscuro={oscuro} />
      {/* A short page stands in the middle; a long one takes the room that it needs. */}
      <main id={CONTENIDO} tabIndex={-1} className="grid grow grid-cols-[minmax(0,1fr)] content-center">
        {children}
      </main>
      <footer className="text-center md:hidden">
        <InsigniaPlataforma slug={company?.slug} oscuro={oscuro} />
      </footer>
      <PieSitio oscuro={oscuro} />
      <NavInferior />
    </div>
  )
}
