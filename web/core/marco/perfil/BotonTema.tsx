import { Moon, Sun } from 'lucide-react'
import { useTheme } from 'next-themes'
import { Button } from '@/ui/Button.tsx'
import { Sugerencia } from '@/ui/Sugerencia.tsx'

/** Between the light and the dark colours; the device remembers the choice. */
export function BotonTema() {
  const { resolvedTheme, setTheme } = useTheme()
  const oscuro = resolvedTheme === 'dark'
  const Icono = oscuro ? Sun : Moon
  return (
    <Sugerencia texto={oscuro ? 'Cambiar a modo claro' : 'Cambiar a modo oscuro'}>
      <Button
        variant="ghost"
        size="icon"
        aria-label="Cambiar tema"
        onClick={() => setTheme(oscuro ? 'light' : 'dark')}
      >
        <Icono aria-hidden />
      </Button>
    </Sugerencia>
  )
}
