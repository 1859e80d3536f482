import { useTheme } from 'next-themes'
import { LogoPlataforma } from '@/core/empresa/LogoPlataforma.tsx'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface LogoRestauranteProps {
  readonly className?: string
  /** On a background that is dark in both colour themes. */
  readonly onDark?: boolean
  /** For the name, which stands in for a missing logo. */
  readonly textClassName?: string
}

/** The restaurant's logo, else its name; the platform's logo where there is no restaurant. */
export function LogoRestaurante({
  className = 'h-8 w-auto',
  onDark = false,
  textClassName,
}: LogoRestauranteProps) {
  const { company, branding } = useTenant()
  const enOscuro = useTheme().resolvedTheme === 'dark' || onDark
  if (!company) return <LogoPlataforma onDark={onDark} className={className} />
  const logo = (enOscuro && branding.logo_light_url) || branding.logo_url
  if (logo) return <img src={logo} alt={company.name} className={unirClases('object-contain', className)} />
  return (
    <span className={unirClases('font-display text-xl font-semibold', onDark && 'text-white', textClassName)}>
      {company.name}
    </span>
  )
}
