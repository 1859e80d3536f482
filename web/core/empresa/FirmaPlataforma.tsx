/*
 * Draws a short signature, a prefix word followed by the platform's logo, and assumes a dark
 * background unless told otherwise; the caller's classes are joined to those of the wrapper.
 */
import { LogoPlataforma } from '@/core/empresa/LogoPlataforma.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface FirmaPlataformaProps {
  /** For dark backgrounds. */
  readonly white?: boolean
  readonly prefix?: string
  readonly className?: string
}

/** The platform's name below a restaurant's page. */
export function FirmaPlataforma({ white = true, prefix = 'by', className }: FirmaPlataformaProps) {
  return (
    <span className={unirClases('inline-flex items-center gap-1.5 text-xs', className)}>
      {prefix}
      <LogoPlataforma onDark={white} className="h-3.5 w-auto" />
    </span>
  )
}
