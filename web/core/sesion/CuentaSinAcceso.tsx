import { UserRoundX } from 'lucide-react'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { Button } from '@/ui/Button.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

/** For somebody who has signed in and has no work here: without a role, or with one that no screen is meant for. */
export function CuentaSinAcceso() {
  const { user, signOut } = useAuth()
  return (
    <main className="grid min-h-dvh place-items-center p-4">
      <Tarjeta className="w-full max-w-md">
        <EstadoVacio
          icono={UserRoundX}
          titulo="Tu cuenta aún no tiene acceso"
          texto={`Pide al administrador que le dé un puesto a ${user?.email ?? 'tu cuenta'} y vuelve a entrar.`}
        >
          <Button onClick={signOut}>Cerrar Sesión</Button>
        </EstadoVacio>
      </Tarjeta>
    </main>
  )
}
