import { UserRoundX } from 'lucide-react'
import { Link } from 'react-router'
import { esSitioPlataforma } from '@/core/dominio/esSitioPlataforma.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { Button } from '@/ui/Button.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

interface CuentaSinAccesoProps {
  readonly falta?: 'un puesto' | 'una sucursal'
}

/** For somebody who has signed in and has no work here yet: without a role that a screen is meant for, or a branch. */
export function CuentaSinAcceso({ falta = 'un puesto' }: CuentaSinAccesoProps) {
  const { user, signOut } = useAuth()
  return (
    <main className="grid min-h-dvh place-items-center p-4">
      <Tarjeta className="w-full max-w-md">
        <EstadoVacio
          icono={UserRoundX}
          titulo="Tu cuenta aún no tiene acceso"
          texto={`Pide al administrador que le dé ${falta} a ${user?.email ?? 'tu cuenta'} y vuelve a entrar.${
            esSitioPlataforma()
              ? ' Para pedir comida, entra en el sitio del restaurante; para abrir el tuyo, regístralo con este mismo correo.'
              : ''
          }`}
        >
          {falta === 'una sucursal' && (
            <Button asChild variant="outline">
              <Link to="/pos/checador">Registrar mi salida</Link>
            </Button>
          )}
          <Button onClick={signOut}>Cerrar Sesión</Button>
        </EstadoVacio>
      </Tarjeta>
    </main>
  )
}
