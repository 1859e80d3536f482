import { LogIn, LogOut, MapPin } from 'lucide-react'
import { useRef, useState } from 'react'
import { avisoDeChecada } from '@/admin/asistencia/avisoDeChecada.ts'
import { duracionTurno, horaDeEntrada } from '@/admin/asistencia/horasDeTurno.ts'
import type { MisTurnos } from '@/admin/asistencia/leerTurnos.ts'
import type { Turno } from '@/admin/asistencia/Turno.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { minutosDesde } from '@/core/fechas/minutosDesde.ts'
import { pedirUbicacion } from '@/core/movil/pedirUbicacion.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { faltaSalida } from '@/reports/asistencia/horasTrabajadas.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { ChipEstado } from '@/ui/ChipEstado.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { useRecienLlegado } from '@/ui/useRecienLlegado.ts'

interface TarjetaChecadorProps {
  /** The shift that goes on; null when none does. */
  readonly turno: Turno | null
  readonly ahora: number
  /** Reads the shifts again; null when they could not be read. */
  readonly onCambio: () => Promise<Pick<MisTurnos, 'abierto'> | null>
}

const HECHAS = { in: 'Entrada registrada', out: 'Salida registrada' } as const

/** Where somebody begins and ends the day. */
export function TarjetaChecador({ turno, ahora, onCambio }: TarjetaChecadorProps) {
  const { branches, currentBranchId } = useBranch()
  const [registrando, setRegistrando] = useState(false)
  /** The press whose answer is missing: it comes again under its key, so that it counts once. */
  const pendiente = useRef({ accion: '', clave: '' })
  // The second half of a double tap would end the shift that the first one began.
  const recienCambiado = useRecienLlegado(1_000, turno?.id)
  const accion = turno ? 'out' : 'in'
  const lugar = branches.find(({ id }) => id === (turno?.branch_id ?? currentBranchId))

  async function registrarChecada(sucursal = turno?.branch_id ?? currentBranchId): Promise<void> {
    if (!sucursal) return avisar.error('Selecciona una sucursal')
    setRegistrando(true)
    const punto = turno ? null : await pedirUbicacion()
    if (pendiente.current.accion !== accion) pendiente.current = { accion, clave: nuevoUuid() }
    const { error } = await rpcSeguro('time_clock_punch', {
      p_branch_id: sucursal,
      ...(punto && { p_lat: punto.lat, p_lng: punto.lng, p_margen: punto.margen }),
      p_accion: accion,
      p_clave: pendiente.current.clave,
    })
    // Read before anything is said: the answer alone may have been lost.
    const leidos = await onCambio()
    setRegistrando(false)
    const motivo = error && avisoDeChecada(error.message, punto?.margen)
    if (!error || (!motivo && leidos && Boolean(leidos.abierto) === (accion === 'in'))) {
      pendiente.current = { accion: '', clave: '' }
      return avisar.exito(HECHAS[accion])
    }
    const cercana = branches.find(({ id }) => id === error.details)
    avisar.error(motivo ?? 'No se pudo registrar la checada', {
      ...(!leidos && { descripcion: 'Revisa tu conexión e intenta otra vez: cuenta una sola vez.' }),
      ...(cercana && {
        accion: {
          texto: `Registrar en ${cercana.name}`,
          alPulsar: () => void registrarChecada(cercana.id),
        },
      }),
    })
  }

  return (
    <Tarjeta className="grid justify-items-center gap-3 py-8 text-center">
      {turno ? (
        <>
          <ChipEstado tono="exito">Trabajando</ChipEstado>
          <p className="font-display text-5xl font-semibold tabular-nums">
            {duracionTurno(turno.clock_in, ahora)}
          </p>
          <p className="text-muted-foreground">Entrada: {horaDeEntrada(turno.clock_in)}</p>
          {faltaSalida(minutosDesde(turno.clock_in, ahora)) && (
            <p className="text-sm text-pretty text-warning">
              ¿Olvidaste registrar tu salida? Regístrala ahora y después tu entrada de hoy. Pide que corrijan
              tus horas.
            </p>
          )}
        </>
      ) : (
        <>
          <ChipEstado tono="neutro">Sin registrar</ChipEstado>
          <p className="text-muted-foreground">No tienes una entrada activa</p>
        </>
      )}
      {lugar && (
        <p className="flex items-center gap-1.5 text-sm">
          <MapPin aria-hidden className="size-4 text-muted-foreground" />
          {lugar.name}
        </p>
      )}
      <Button
        size="lg"
        variant={turno ? 'destructive' : 'default'}
        ocupado={registrando}
        disabled={recienCambiado || (!turno && !currentBranchId)}
        onClick={() => void registrarChecada()}
        className="mt-3 w-full max-w-xs"
      >
        {!registrando && (turno ? <LogOut aria-hidden /> : <LogIn aria-hidden />)}
        {turno ? 'Registrar Salida' : 'Registrar Entrada'}
      </Button>
    </Tarjeta>
  )
}
