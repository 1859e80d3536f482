import { momentoServidor } from '@/core/conexion/horaServidor.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import { hacer } from '@/pos/cola/hacer.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'

interface Retiro {
  readonly sesion: SesionCaja
  readonly monto: number
  readonly motivo: string
  /** Whether it has to go through the queue: the backend cannot be reached, or does not know the session yet. */
  readonly porCola: boolean
  readonly gestor: GestorSincronizacion | null
}

/** Writes down what was taken out of the drawer. False where that waits in this till's queue. */
export async function registrarRetiro({ sesion, monto, motivo, porCola, gestor }: Retiro): Promise<boolean> {
  const payload = {
    withdrawal_id: nuevoUuid(),
    session_id: sesion.id,
    monto,
    motivo,
    creado_en: momentoServidor(),
  }
  const { hecho } = await hacer(gestor, { tipo: 'retiro', payload }, { porCola })
  return hecho !== null
}
