import { SearchX } from 'lucide-react'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'

/** Where there is no menu at all, and whoever sells cannot write it. */
export function MenuVacio() {
  const { enLinea } = useConexion()
  return (
    <EstadoVacio
      icono={SearchX}
      titulo="No se encontraron productos"
      texto={
        enLinea
          ? 'El administrador los agrega en "Menú y promociones".'
          : 'Este equipo todavía no conoce el menú. Se verá cuando vuelva el internet.'
      }
    />
  )
}
