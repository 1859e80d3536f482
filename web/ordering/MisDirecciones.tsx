import { MapPin, Plus } from 'lucide-react'
import { useState } from 'react'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { PaginaDeCliente } from '@/ordering/cuenta/PaginaDeCliente.tsx'
import { DialogoMiDireccion } from '@/ordering/direcciones/DialogoMiDireccion.tsx'
import { TarjetaDireccion } from '@/ordering/direcciones/TarjetaDireccion.tsx'
import type { DireccionGuardada } from '@/site/cliente/Cliente.ts'
import { useCustomer } from '@/site/cliente/useCustomer.ts'
import { Button } from '@/ui/Button.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'

/** The addresses that the checkout offers to a customer. */
export default function MisDirecciones() {
  const { loading: iniciando } = useAuth()
  const { addresses, refresh, loading, error } = useCustomer()
  const [abierta, setAbierta] = useState<{ readonly guardada?: DireccionGuardada } | null>(null)
  return (
    <PaginaDeCliente
      titulo="Mis direcciones"
      accion={
        <Button data-tour="agregar-direccion" onClick={() => setAbierta({})}>
          <Plus aria-hidden />
          Agregar
        </Button>
      }
    >
      {addresses.length > 0 ? (
        <ul className="grid grid-cols-1 gap-4">
          {addresses.map((direccion) => (
            <TarjetaDireccion
              key={direccion.id}
              direccion={direccion}
              onEditar={() => setAbierta({ guardada: direccion })}
              onEliminada={refresh}
            />
          ))}
        </ul>
      ) : loading || iniciando ? (
        <Cargando>Cargando tus direcciones…</Cargando>
      ) : error ? (
        <EstadoFallido titulo="No pudimos cargar tus direcciones" onReintentar={refresh} />
      ) : (
        <div className="grid justify-items-center gap-4 py-12 text-center">
          <MapPin aria-hidden className="size-12 stroke-[1.5] text-enfasis" />
          <p className="text-lg">No tienes direcciones guardadas.</p>
        </div>
      )}
      {abierta && <DialogoMiDireccion {...abierta} onGuardada={refresh} onCerrar={() => setAbierta(null)} />}
    </PaginaDeCliente>
  )
}
