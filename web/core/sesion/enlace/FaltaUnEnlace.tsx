import { cambiarLlegada } from '@/core/dominio/llegadaPorEnlace.ts'
import { MarcoMensaje } from '@/core/empresa/proveedor/MarcoMensaje.tsx'
import { Button } from '@/ui/Button.tsx'

/** An account gets another address once its old one has agreed as well. */
export default function FaltaUnEnlace({ alTerminar }: { readonly alTerminar: () => void }) {
  return (
    <MarcoMensaje>
      <h1 className="text-2xl font-semibold text-balance">Falta abrir otro enlace</h1>
      <p className="mt-3 mb-6 text-muted-foreground">
        También mandamos uno a tu otro correo. Mientras no lo abras, tu cuenta sigue como estaba.
      </p>
      <Button
        size="lg"
        className="w-full"
        onClick={() => {
          cambiarLlegada(null)
          alTerminar()
        }}
      >
        Entendido
      </Button>
    </MarcoMensaje>
  )
}
