import { type LucideIcon, Moon, Sun } from 'lucide-react'
import { useTheme } from 'next-themes'

interface CambioDeTema {
  readonly icono: LucideIcon
  readonly texto: string
  readonly cambiar: () => void
}

/** The way from the light to the dark colours or back; the device remembers the choice. */
export function useCambioDeTema(): CambioDeTema {
  const { resolvedTheme, setTheme } = useTheme()
  return resolvedTheme === 'dark'
    ? { icono: Sun, texto: 'Cambiar a modo claro', cambiar: () => setTheme('light') }
    : { icono: Moon, texto: 'Cambiar a modo oscuro', cambiar: () => setTheme('dark') }
}
