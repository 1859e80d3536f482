import { CloudOff, LocateOff, type LucideIcon } from 'lucide-react'
import type { ReactNode, Ref } from 'react'
import { useLugarGuardado } from '@/core/pantalla/useLugarGuardado.tsx'
import { entregasPendientes } from '@/pos/reparto/entregasPendientes.ts'
import type { EstadoGps } from '@/service/reparto/useRastreoGps.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface AvisosDeEntregaProps {
  /** Completed, and not yet told to the backend. */
  readonly porEnviar: number
  readonly gps: EstadoGps['gps']
  readonly gpsMensaje: string | null
  readonly ubicacionPendiente: boolean
  readonly sinSenal: boolean
}

/** What the driver should know about signal and position, and mostly need not do anything about. */
export function AvisosDeEntrega({
  porEnviar,
  gps,
  gpsMensaje,
  ubicacionPendiente,
  sinSenal,
}: AvisosDeEntregaProps) {
  const { hueco, medir } = useLugarGuardado(
    'aviso-de-ubicacion',
    gps === 'ok' ? false : gpsMensaje ? true : undefined,
  )
  return (
    <>
      {porEnviar > 0 && (
        <Aviso icono={CloudOff}>
          {entregasPendientes(porEnviar)} de enviar. Se manda solo al haber señal; no cierres esta página.
        </Aviso>
      )}
      {gpsMensaje && (
        <Aviso ref={medir} icono={LocateOff} urgente>
          {gpsMensaje}
        </Aviso>
      )}
      {gps === 'buscando' && hueco}
      {ubicacionPendiente && (
        <Aviso icono={CloudOff}>Sin señal: tu ubicación se enviará al reconectar.</Aviso>
      )}
      {/* At the foot, as other screens have it. */}
      <div className="order-1 empty:hidden">
        {sinSenal && !ubicacionPendiente && porEnviar === 0 && (
          <Aviso icono={CloudOff}>Sin señal: tus entregas se actualizarán al reconectar.</Aviso>
        )}
      </div>
    </>
  )
}

interface AvisoProps {
  readonly ref?: Ref<HTMLParagraphElement>
  readonly icono: LucideIcon
  readonly urgente?: boolean
  readonly children: ReactNode
}

function Aviso({ ref, icono: Icono, urgente, children }: AvisoProps) {
  return (
    <p
      ref={ref}
      role={urgente ? 'alert' : 'status'}
      className={unirClases(
        'flex gap-2.5 rounded-xl border px-4 py-3 text-sm text-pretty',
        urgente ? 'border-destructive/40 bg-destructive/8' : 'border-warning/40 bg-warning/8',
      )}
    >
      <Icono
        aria-hidden
        className={unirClases('mt-0.5 size-4 shrink-0', urgente ? 'text-destructive' : 'text-warning')}
      />
      <span>{children}</span>
    </p>
  )
}
