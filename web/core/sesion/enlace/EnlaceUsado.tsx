import { leerSesionGuardada } from '@/core/backend/sesionGuardada.ts'
import { cambiarLlegada } from '@/core/dominio/llegadaPorEnlace.ts'
import { MarcoMensaje } from '@/core/empresa/proveedor/MarcoMensaje.tsx'
import { Button } from '@/ui/Button.tsx'

/** Tells a restaurant's guest why his link has not signed him in: the home alone would say nothing of it. */
export default function EnlaceUsado({ alTerminar }: { readonly alTerminar: () => void }) {
  const dentro = leerSesionGuardada() !== null

  function seguir(): void {
    cambiarLlegada(null)
    alTerminar()
  }

  return (
    <MarcoMensaje>
      <h1 className="text-2xl font-semibold text-balance">Ese enlace ya no sirve</h1>
      <p className="mt-3 mb-6 text-muted-foreground">
        Ya se usó, o pasó más de una hora.{' '}
        {dentro
          ? 'Tu sesión está abierta: no necesitas otro.'
          : 'Inicia sesión: si falta confirmar tu correo, ahí te mandamos otro.'}
      </p>
      <div className="grid gap-3">
        {!dentro && (
          <Button asChild size="lg">
            <a href="/entrar">Iniciar sesión</a>
          </Button>
        )}
        <Button size="lg" variant={dentro ? 'default' : 'outline'} onClick={seguir}>
          Seguir al sitio
        </Button>
      </div>
    </MarcoMensaje>
  )
}
