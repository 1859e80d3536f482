/*
 * Shows a button that starts the sign-out and, while it runs, is marked busy and leaves out its
 * own icon.
 */
import { LogOut } from 'lucide-react'
import { useSalir } from '@/core/marco/useSalir.ts'
import { Button } from '@/ui/Button.tsx'

/** Signs out, for frames without the user's menu. */
export function BotonSalir() {
  const { salir, saliendo } = useSalir()
  return (
    <Button variant="ghost" ocupado={saliendo} onClick={salir} aria-label="Salir" className="px-3">
      {!saliendo && <LogOut aria-hidden />}
      <span className="hidden sm:inline">Salir</span>
    </Button>
  )
}
