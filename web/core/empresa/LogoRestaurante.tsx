import { useTheme } from 'next-themes'
import { LogoPlataforma } from '@/core/empresa/LogoPlataforma.tsx'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { alFallarImagen } from '@/core/imagenes/alFallarImagen.ts'
import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'
import { urlImagenOptimizada } from '@/core/imagenes/urlImagenOptimizada.ts'
import { unirClases } from '@/ui/unirClases.ts'

/** Twice as wide as it stands anywhere. */
const LADO = 384

interface LogoRestauranteProps {
  readonly className?: string
  /** Whether it lies on a dark background; by default as the staff's colour theme says. */
  readonly onDark?: boolean
  /** For the name, which stands in for a missing logo. */
  readonly textClassName?: string
}

/** The restaurant's logo, else its name; the platform's logo where there is no restaurant. */
export function LogoRestaurante({ className = 'h-8 w-auto', onDark, textClassName }: LogoRestauranteProps) {
  const { company, branding } = useTenant()
  const { resolvedTheme } = useTheme()
  const enOscuro = onDark ?? resolvedTheme === 'dark'
  if (!company) return <LogoPlataforma onDark={onDark} className={className} />
  const logo = (enOscuro && branding.logo_light_url) || branding.logo_url
  if (logo)
    return (
      <img
        // A drawing has no size of its own, icons are in no picture's format, and what moves would stand still.
        src={/\.(svg|ico|gif)$/i.test(logo) ? urlArchivo(logo) : urlImagenOptimizada(logo, LADO)}
        onError={alFallarImagen(urlArchivo(logo), () => {})}
        alt={company.name}
        className={unirClases('object-contain', className)}
      />
    )
  return (
    <span className={unirClases('font-display text-xl font-semibold', onDark && 'text-white', textClassName)}>
      {company.name}
    </span>
  )
}
