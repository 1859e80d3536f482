import { MarcoMensaje } from '@/core/empresa/proveedor/MarcoMensaje.tsx'

/** Nobody knows yet whose page this is, because the backend could not be asked or had no answer. */
export function PantallaSinRespuesta() {
  return (
    <MarcoMensaje>
      <h1 className="text-2xl font-semibold text-balance">Sin conexión</h1>
      <p className="mt-3 text-muted-foreground" role="status">
        Revisa tu internet. Si funciona, espera un momento: en cuanto haya respuesta, esta página se abre
        sola.
      </p>
    </MarcoMensaje>
  )
}
