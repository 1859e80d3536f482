import { LockKeyhole, LockKeyholeOpen } from 'lucide-react'
import { useAhora } from '@/core/conexion/useAhora.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { tiempoTranscurrido } from '@/pos/cobro/cobroCaja.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'
import { Button } from '@/ui/Button.tsx'
import { Sugerencia } from '@/ui/Sugerencia.tsx'

export const horaDeApertura = ({ opened_at }: SesionCaja): string =>
  formatearFecha(opened_at, { hour: '2-digit', minute: '2-digit' })

interface InsigniaCajaProps {
  readonly session: SesionCaja | null
  readonly onOpenModal: () => void
}

/** Whether the drawer is open, since when, and the way to open or count it. */
export function InsigniaCaja({ session, onOpenModal }: InsigniaCajaProps) {
  const ahora = useAhora(30_000)
  if (!session) {
    return (
      <Button variant="destructive" onClick={onOpenModal} className="max-md:px-3">
        <LockKeyhole aria-hidden />
        Caja Cerrada
      </Button>
    )
  }
  return (
    <Sugerencia
      texto={
        <>
          Abierta: {horaDeApertura(session)}
          <br />
          Fondo: {formatearMoneda(session.opening_balance)}
        </>
      }
    >
      <Button variant="outline" onClick={onOpenModal} aria-label="Caja Abierta" className="max-md:px-2.5">
        <LockKeyholeOpen aria-hidden className="text-success" />
        <span className="hidden lg:inline">Caja Abierta</span>
        {/* On a phone it makes room for what waits in the same row. */}
        <span className="rounded-full bg-muted px-2 py-0.5 text-xs tabular-nums max-sm:in-[header:has([data-aviso-pendiente])]:hidden">
          {tiempoTranscurrido(session.opened_at, ahora)}
        </span>
      </Button>
    </Sugerencia>
  )
}
