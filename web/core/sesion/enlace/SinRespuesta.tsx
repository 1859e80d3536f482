import { MarcoMensaje } from '@/core/empresa/proveedor/MarcoMensaje.tsx'
import { Button } from '@/ui/Button.tsx'

/** Nobody has answered what a link in a mail asked for. */
export function SinRespuesta({ alRepetir }: { readonly alRepetir: () => void }) {
  return (
    <MarcoMensaje>
      <h1 className="text-2xl font-semibold text-balance">Sin conexión</h1>
      <p className="mt-3 mb-6 text-muted-foreground">
        Tu enlace todavía sirve. Revisa tu internet y no cierres esta página.
      </p>
      <Button size="lg" className="w-full" onClick={alRepetir}>
        Intentar de nuevo
      </Button>
    </MarcoMensaje>
  )
}
