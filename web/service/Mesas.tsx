import { Suspense, useState } from 'react'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { cargaPerezosa } from '@/core/pantalla/cargaPerezosa.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { pedidosAbiertosDeMesa } from '@/pos/cuentaDigital/cuentaDigital.ts'
import { DialogoSincronizacion } from '@/pos/sincronizacion/DialogoSincronizacion.tsx'
import { useAvisoDeOtros } from '@/pos/sincronizacion/useAvisoDeOtros.ts'
import { useComandasInterrumpidas } from '@/pos/sincronizacion/useComandasInterrumpidas.ts'
import { ComandaMesa } from '@/service/comanda/ComandaMesa.tsx'
import type { Mesa } from '@/service/mesas/Mesa.ts'
import { type ComandaPedida, Salon } from '@/service/mesas/Salon.tsx'
import { useAvisoDeRechazos } from '@/service/mesas/useAvisoDeRechazos.ts'
import { useSala } from '@/service/mesas/useSala.ts'
import { PaginaDebajo } from '@/ui/PaginaDebajo.tsx'

const CuentaDigital = cargaPerezosa(() => import('@/pos/cuentaDigital/CuentaDigital.tsx'))

/** The tables of a branch: who sits where, what is ready, and the way to order. */
export default function Mesas() {
  const { currentBranchId, loading } = useBranch()
  const { enLinea } = useConexion()
  const { cola, recargar, ...sala } = useSala(currentBranchId)
  const [comanda, setComanda] = useState<ComandaPedida | null>(null)
  const [cuentaDe, setCuentaDe] = useState<Mesa | null>(null)
  const [sincronizando, setSincronizando] = useState(false)
  useAvisoDeRechazos(cola.rechazadas, sincronizando, () => setSincronizando(true))
  useAvisoDeOtros(cola.gestor)
  useComandasInterrumpidas(cola.gestor)

  return (
    <>
      <PaginaDebajo tapada={comanda !== null}>
        <Salon
          {...sala}
          cargando={sala.cargando || loading}
          pendientes={cola.pendientes}
          porResolver={cola.rechazados}
          onSincronizacion={setSincronizando}
          onComanda={setComanda}
          onCuenta={setCuentaDe}
          onCambio={recargar}
        />
      </PaginaDebajo>
      {/* The round stands beside the page and not in it: a tablet that is turned gets another frame, and the round
          would be lost. */}
      <ComandaMesa
        abierto={comanda !== null}
        onCerrar={() => setComanda(null)}
        table={comanda?.mesa ?? null}
        vistos={comanda?.pedidos ?? []}
        pedidos={sala.pedidos}
        gestor={cola.gestor}
        onOrderCreated={recargar}
        {...(comanda?.mesa && { onMostrarCuenta: () => setCuentaDe(comanda.mesa) })}
      />
      <DialogoSincronizacion
        abierto={sincronizando}
        onCerrar={() => setSincronizando(false)}
        cola={cola}
        enLinea={enLinea}
        conCaja={false}
      />
      {cuentaDe && (
        <Suspense>
          <CuentaDigital
            abierto
            onCerrar={() => setCuentaDe(null)}
            mesa={cuentaDe.table_number}
            ordenes={pedidosAbiertosDeMesa(sala.pedidos, cuentaDe.id)}
            enLinea={enLinea}
          />
        </Suspense>
      )}
    </>
  )
}
