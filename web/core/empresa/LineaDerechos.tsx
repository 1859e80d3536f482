/*
 * Draws a footer with the current year, the restaurant's name and the platform's signature. The
 * name comes from the tenant context, so the caller passes only looks.
 */
import { FirmaPlataforma } from '@/core/empresa/FirmaPlataforma.tsx'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface LineaDerechosProps {
  /**
   * Passed on to the signature, whose own default would be dark.
   */
  readonly enOscuro: boolean
  readonly className: string
}

/** Whose restaurant this is, and whose platform; without a restaurant, only the latter. */
export function LineaDerechos({ enOscuro, className }: LineaDerechosProps) {
  const { company } = useTenant()
  return (
    <footer className={unirClases('flex flex-wrap items-center gap-x-5 gap-y-2 text-xs', className)}>
      {company?.name && (
        <p>
          © {new Date().getFullYear()} {company.name}
        </p>
      )}
      <FirmaPlataforma white={enOscuro} />
    </footer>
  )
}
