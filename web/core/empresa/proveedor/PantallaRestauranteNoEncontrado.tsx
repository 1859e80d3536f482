/*
 * Shows a fixed message that the address belongs to no restaurant; it reads no state and offers no
 * action.
 */
import { MarcoMensaje } from '@/core/empresa/proveedor/MarcoMensaje.tsx'

export function PantallaRestauranteNoEncontrado() {
  return (
    <MarcoMensaje>
      <h1 className="text-2xl font-semibold text-balance">Restaurante no encontrado</h1>
      <p className="mt-3 text-muted-foreground">
        Esta dirección no corresponde a ningún restaurante. Revisa que el enlace esté bien escrito.
      </p>
    </MarcoMensaje>
  )
}
