import { MarcoMensaje } from '@/core/empresa/proveedor/MarcoMensaje.tsx'
import { Button } from '@/ui/Button.tsx'

interface PreguntaDeCuentaProps {
  readonly correo: string
  /** The account that is signed in here, if there is one. */
  readonly abierta: string | null
  readonly alEntrar: () => void
  readonly alRechazar: () => void
}

/** Before a link signs in to an account that nobody here has asked for. */
export function PreguntaDeCuenta({ correo, abierta, alEntrar, alRechazar }: PreguntaDeCuentaProps) {
  return (
    <MarcoMensaje>
      <h1 className="text-2xl font-semibold text-balance">¿Entrar con esta cuenta?</h1>
      <p className="mt-3 text-muted-foreground">
        El enlace que abriste es de <strong className="wrap-anywhere text-foreground">{correo}</strong>. Si no
        es tu correo, no entres: lo que hagas quedaría en la cuenta de alguien más.
      </p>
      {abierta && (
        <p className="mt-3 text-muted-foreground">
          Al entrar se cierra aquí la sesión de{' '}
          <strong className="wrap-anywhere text-foreground">{abierta}</strong>.
        </p>
      )}
      <div className="mt-6 grid gap-3">
        <Button size="lg" variant={abierta ? 'outline' : 'default'} onClick={alEntrar}>
          Entrar
        </Button>
        <Button
          size="lg"
          variant={abierta ? 'default' : 'outline'}
          className={abierta ? 'order-first' : ''}
          onClick={alRechazar}
        >
          {abierta ? 'Seguir como estaba' : 'No es mi cuenta'}
        </Button>
      </div>
    </MarcoMensaje>
  )
}
