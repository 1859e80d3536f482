/*
 * Wraps the restaurant's logo in a link whose target is worked out from the role of the person
 * signed in.
 */
import { Link } from 'react-router'
import { LogoRestaurante } from '@/core/empresa/LogoRestaurante.tsx'
import { rutaInicioPorRol } from '@/core/sesion/rutaInicioPorRol.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface EnlaceInicioProps {
  /**
   * Handed on to the logo as it is.
   */
  readonly onDark?: boolean
  /**
   * Runs on the click, before React Router navigates.
   */
  readonly alElegir?: () => void
  /**
   * Added to the classes of the link, not to those of the logo.
   */
  readonly className?: string
}

/** The restaurant's logo, which leads to where the person's work begins. */
export function EnlaceInicio({ onDark, alElegir, className }: EnlaceInicioProps) {
  const { role } = useAuth()
  return (
    <Link
      to={rutaInicioPorRol(role)}
      onClick={alElegir}
      className={unirClases('flex h-11 min-w-0 items-center rounded-lg', className)}
    >
      <LogoRestaurante
        onDark={onDark}
        className="h-8 w-auto max-w-full object-contain object-left"
        textClassName="line-clamp-2 text-sm/tight wrap-anywhere md:text-lg/tight"
      />
    </Link>
  )
}
