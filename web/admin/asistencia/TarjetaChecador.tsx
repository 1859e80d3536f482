import { LogIn, LogOut } from 'lucide-react'
import { useState } from 'react'
import { avisoDeChecada } from '@/admin/asistencia/avisoDeChecada.ts'
import { duracionTurno, horaDeEntrada } from '@/admin/asistencia/horasDeTurno.ts'
import type { Turno } from '@/admin/asistencia/Turno.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { pedirUbicacion } from '@/core/movil/pedirUbicacion.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { ChipEstado } from '@/ui/ChipEstado.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

interface TarjetaChecadorProps {
  /** The shift that goes on; null when none does. */
  readonly turno: Turno | null
  readonly ahora: number
  /** Reads the shifts again and gives the one that goes on. */
  readonly onCambio: () => Promise<Turno | null>
}

/** Where somebody begins and ends the day. */
export function TarjetaChecador({ turno, ahora, onCambio }: TarjetaChecadorProps) {
  const { currentBranchId } = useBranch()
  const [registrando, setRegistrando] = useState(false)
  /** The last punch got no answer. */
  const [incierta, setIncierta] = useState(false)

  async function registrarChecada(): Promise<void> {
    if (!currentBranchId) return avisar.error('Selecciona una sucursal')
    setRegistrando(true)
    // It may have arrived since, later than anybody waited for it: another one would undo it.
    const actual = incierta ? await onCambio() : turno
    if (Boolean(actual) === Boolean(turno)) await checar(currentBranchId)
    else {
      setIncierta(false)
      avisar.exito(actual ? 'Entrada registrada' : 'Salida registrada')
    }
    setRegistrando(false)
  }

  async function checar(sucursal: string): Promise<void> {
    const lugar = turno ? null : await pedirUbicacion()
    const { data, error } = await clienteBackend
      .rpc('time_clock_punch', {
        p_branch_id: sucursal,
        ...(lugar && { p_lat: lugar.lat, p_lng: lugar.lng }),
      })
      .abortSignal(limiteDeEspera())
    const motivo = error && avisoDeChecada(error.message)
    if (error) avisar.error(motivo ?? 'No se pudo registrar la checada')
    else {
      const { action } = data as { readonly action?: string }
      avisar.exito(action === 'in' ? 'Entrada registrada' : 'Salida registrada')
    }
    setIncierta(error !== null && motivo === null)
    // Also after a failure: the answer alone may have been lost, and the button would then say the opposite.
    await onCambio()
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
        </>
      ) : (
        <>
          <ChipEstado tono="neutro">Sin registrar</ChipEstado>
          <p className="text-muted-foreground">No tienes una entrada activa</p>
        </>
      )}
      <Button
        size="lg"
        variant={turno ? 'destructive' : 'default'}
        ocupado={registrando}
        onClick={() => void registrarChecada()}
        className="mt-3 w-full max-w-xs"
      >
        {!registrando && (turno ? <LogOut aria-hidden /> : <LogIn aria-hidden />)}
        {turno ? 'Registrar Salida' : 'Registrar Entrada'}
      </Button>
    </Tarjeta>
  )
}
