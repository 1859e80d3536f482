import { MarcoMensaje } from '@/core/empresa/proveedor/MarcoMensaje.tsx'

/** Nobody knows yet whose page this is, because the backend could not be asked. */
export function PantallaSinRed() {
  return (
    <MarcoMensaje>
      <h1 className="text-2xl font-semibold text-balance">Sin conexión</h1>
      <p className="mt-3 text-muted-foreground" role="status">
        Revisa tu internet. En cuanto vuelva, esta página se abre sola.
      </p>
    </MarcoMensaje>
  )
}
