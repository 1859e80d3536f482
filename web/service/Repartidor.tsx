import { skipToken, useQuery } from '@tanstack/react-query'
import { Bike, WifiOff } from 'lucide-react'
import { type ReactNode, useEffect, useEffectEvent, useMemo, useState } from 'react'
import { nombreEnPermiso } from '@/core/conexion/permisoGuardado.ts'
import { useAhora } from '@/core/conexion/useAhora.ts'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { BotonSalir } from '@/core/marco/BotonSalir.tsx'
import { MenuRapido } from '@/core/marco/MenuRapido.tsx'
import { claveDePerfil, leerPerfil } from '@/core/marco/perfil/perfil.ts'
import { useTitulo } from '@/core/pantalla/useTitulo.ts'
import { CuentaSinAcceso } from '@/core/sesion/CuentaSinAcceso.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { useNombreDeSucursal } from '@/core/sucursal/useNombreDeSucursal.ts'
import { entregasPendientes } from '@/pos/reparto/entregasPendientes.ts'
import { AvisosDeEntrega } from '@/service/reparto/AvisosDeEntrega.tsx'
import { DetalleEntrega } from '@/service/reparto/DetalleEntrega.tsx'
import {
  cobroEnPuerta,
  type EntregaMostrada,
  numeroYSucursal,
  sigueEnCamino,
  unirPendientes,
} from '@/service/reparto/Entrega.ts'
import { EstadoDeEntrega } from '@/service/reparto/EstadoDeEntrega.tsx'
import { PantallaRepartidor } from '@/service/reparto/PantallaRepartidor.tsx'
import { TarjetaEntrega } from '@/service/reparto/TarjetaEntrega.tsx'
import { useColaEntregas } from '@/service/reparto/useColaEntregas.ts'
import { useEntregas } from '@/service/reparto/useEntregas.ts'
import { useEntregasPerdidas } from '@/service/reparto/useEntregasPerdidas.ts'
import { useRastreoGps } from '@/service/reparto/useRastreoGps.ts'
import { avisar } from '@/ui/avisos.tsx'
import { PaginaCargando } from '@/ui/Cargando.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { useCerrarConAtras } from '@/ui/useCerrarConAtras.ts'
import { useDesdeArriba } from '@/ui/useDesdeArriba.ts'

const SIN_SENAL = 'Sin señal: se enviará en cuanto haya conexión.'

/** What a driver has to bring where. Every press counts at once and reaches the backend when there is signal. */
export default function Repartidor() {
  useTitulo('Mis Entregas')
  const { user } = useAuth()
  const { currentBranchId, loading: buscandoSucursal } = useBranch()
  const { enLinea } = useConexion()
  const leidas = useEntregas(user?.id)
  const { entregas, cargando, recargar } = leidas
  const { pendientes, encolar } = useColaEntregas(user?.id, recargar)
  useEntregasPerdidas(leidas, pendientes)
  const mostradas = useMemo(() => unirPendientes(entregas ?? [], pendientes), [entregas, pendientes])
  const enCamino = mostradas.filter(({ status }) => status === 'en_route')
  const ahora = useAhora(60_000)
  const rastreo = useRastreoGps(
    enCamino.filter(({ started_at }) => sigueEnCamino(started_at, ahora)).map(({ id }) => id),
  )
  const nombre = useNombre(user?.id)
  /**
   * Undefined until one was open. From then on only he opens the next: where his was cancelled or completed, another one's button would
   * come up under his thumb.
   */
  const [elegida, setElegida] = useState<string | null>()
  const abierta = mostradas.find(({ id }) => id === elegida)

  const alCargar = useEffectEvent(() => {
    const [primera, otra] = enCamino
    // With two dinners in his bag he says at whose door he stands: it would be the other one's that he completes.
    if (elegida === undefined && primera && !otra) setElegida(primera.id)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the first reading opens the only delivery that is on its way
  useEffect(() => alCargar(), [entregas])

  if (cargando) return <PaginaCargando />
  // What he has taken along he brings to its end, whatever has become of his post.
  if (
    !currentBranchId &&
    !buscandoSucursal &&
    entregas &&
    mostradas.length === 0 &&
    pendientes.length === 0
  ) {
    return <CuentaSinAcceso falta="una sucursal" />
  }

  const avisos = (
    <AvisosDeEntrega
      porEnviar={pendientes.filter(({ status }) => status === 'delivered').length}
      gps={rastreo.gps}
      gpsMensaje={rastreo.gpsMensaje}
      ubicacionPendiente={rastreo.gps === 'ok' && rastreo.ubicacionPendiente}
      sinSenal={!enLinea}
    />
  )

  function iniciarEntrega({ id, order }: EntregaMostrada): void {
    encolar({ id, status: 'en_route', etiqueta: order.customer_name ?? undefined })
    const destino = order.customer_address || 'la dirección del cliente'
    avisar.exito('¡Entrega iniciada!', {
      descripcion: enLinea ? `Dirígete a: ${destino}` : SIN_SENAL,
    })
  }

  function completarEntrega({ id, order, branch_id }: EntregaMostrada): void {
    const { pagado, monto } = cobroEnPuerta(order)
    encolar({
      id,
      status: 'delivered',
      etiqueta: order.customer_name ?? undefined,
      pedido: { sucursal: branch_id, numero: order.order_number, cobra: pagado ? 0 : monto },
    })
    avisar.exito('¡Entregado!', {
      descripcion: enLinea ? 'Pedido marcado como entregado' : SIN_SENAL,
    })
    setElegida(null)
  }

  if (abierta) {
    return (
      <EntregaAbierta entrega={abierta} onVolver={() => setElegida(null)}>
        {avisos}
        <DetalleEntrega
          entrega={abierta}
          onIniciar={() => iniciarEntrega(abierta)}
          onCompletar={() => completarEntrega(abierta)}
        />
      </EntregaAbierta>
    )
  }
  return (
    <PantallaRepartidor
      titulo={nombre ? `Hola, ${nombre}` : 'Mis Entregas'}
      // "No deliveries" is only said once they have been read.
      detalle={entregas || mostradas.length > 0 ? cuantasPendientes(mostradas.length) : undefined}
      acciones={
        <>
          <MenuRapido />
          <BotonSalir />
        </>
      }
    >
      {avisos}
      {mostradas.length > 0 ? (
        <section className="grid gap-3">
          <h2 className="font-semibold">Entregas Asignadas</h2>
          {mostradas.map((entrega) => (
            <TarjetaEntrega key={entrega.id} entrega={entrega} onAbrir={() => setElegida(entrega.id)} />
          ))}
        </section>
      ) : entregas ? (
        <EstadoVacio
          icono={Bike}
          titulo={nombre ? `¡Hola ${nombre}!` : '¡Bienvenido!'}
          texto={
            <>
              Aún no hay pedidos para entregar
              <br />
              Cuando te asignen un pedido, aparecerá aquí automáticamente
            </>
          }
        />
      ) : (
        <EstadoVacio
          icono={WifiOff}
          titulo="No se pudieron cargar las entregas"
          texto="Aparecerán aquí en cuanto haya señal."
        />
      )}
    </PantallaRepartidor>
  )
}

interface EntregaAbiertaProps {
  readonly entrega: EntregaMostrada
  readonly onVolver: () => void
  readonly children: ReactNode
}

function EntregaAbierta({ entrega, onVolver, children }: EntregaAbiertaProps) {
  const sucursal = useNombreDeSucursal()(entrega.branch_id)
  useCerrarConAtras(onVolver)
  useDesdeArriba()
  return (
    <PantallaRepartidor
      titulo="Detalle de Entrega"
      detalle={numeroYSucursal(entrega.order.order_number, sucursal)}
      acciones={<EstadoDeEntrega entrega={entrega} className="flex-col items-end gap-1" />}
      onVolver={onVolver}
    >
      {children}
    </PantallaRepartidor>
  )
}

function useNombre(userId: string | undefined): string | null {
  const { data } = useQuery({
    queryKey: claveDePerfil(userId),
    queryFn: userId ? () => leerPerfil(userId) : skipToken,
  })
  return data?.full_name || nombreEnPermiso(userId)
}

function cuantasPendientes(cuantas: number): string {
  return cuantas === 0 ? 'Sin entregas asignadas' : entregasPendientes(cuantas)
}
