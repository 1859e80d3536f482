/*
 * Draws the platform's logo from one image file for light and dark backgrounds.
 */
import { urlLogotipoPlataforma } from '@/core/tema/urlLogotipoPlataforma.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface LogoPlataformaProps {
  readonly className?: string | undefined
  /** On a background that is dark in both colour themes. */
  readonly onDark?: boolean
}

export function LogoPlataforma({ className, onDark = false }: LogoPlataformaProps) {
  // Brightness zero turns the drawing black and the inversion makes it white.
  const blanco = onDark ? 'brightness-0 invert' : 'dark:brightness-0 dark:invert'
  return <img src={urlLogotipoPlataforma} alt="Tavrix" className={unirClases(blanco, className)} />
}
