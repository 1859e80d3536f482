import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { REPETIDA } from '@/core/backend/codigosDeRechazo.ts'
import { marcarSinConexion } from '@/core/conexion/conexion.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { sinPerder } from '@/pos/cola/sinPerder.ts'
import { type DatosRetiro, type Encolador, encolarRetiro, retiroEnCola } from '@/pos/offline/encolar.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'

interface Retiro {
  readonly sesion: SesionCaja
  readonly monto: number
  readonly motivo: string
  readonly userId: string
  readonly branchId: string | null
  /** Whether it has to go through the queue: the backend cannot be reached, or does not know the session yet. */
  readonly porCola: boolean
  readonly gestor: Encolador | null
}

type Resultado =
  | { readonly tipo: 'registrado' | 'guardado' }
  /** `motivo` is what a person can read about it, if there is anything. */
  | { readonly tipo: 'fallido'; readonly motivo: string }

/** Writes down what was taken out of the drawer, in the backend or in this till's queue. */
export async function registrarRetiro(retiro: Retiro): Promise<Resultado> {
  const { sesion, monto, motivo, gestor } = retiro
  // The withdrawal has the same id on line and in the queue: where only the answer was lost, the money leaves the books
  // once.
  const datos = { sessionId: sesion.id, monto, motivo, withdrawalId: nuevoUuid() }
  if (retiro.porCola) return guardar(gestor, datos)
  return sinPerder(
    gestor,
    { tipo: 'retiro', payload: retiroEnCola(datos) },
    async (op_id) => (await registrarEnBackend(retiro, datos.withdrawalId)) ?? guardar(gestor, datos, op_id),
  )
}

/** Null when the backend cannot be reached. */
async function registrarEnBackend(
  { sesion, monto, motivo, userId, branchId }: Retiro,
  id: string,
): Promise<Resultado | null> {
  const { error, status } = await clienteBackend
    .from('cash_withdrawals')
    .insert({
      id,
      session_id: sesion.id,
      amount: monto,
      reason: motivo,
      user_id: userId,
      branch_id: branchId ?? '',
    })
    .abortSignal(limiteDeEspera())
  // The browser sends a request again by itself when its connection breaks before the answer: the row is there then.
  if (!error || error.code === REPETIDA) return { tipo: 'registrado' }
  if (!esErrorTransitorio(error, status)) return fallar(error)
  marcarSinConexion()
  return null
}

async function guardar(gestor: Encolador | null, datos: DatosRetiro, op_id?: string): Promise<Resultado> {
  if (!gestor) return fallar(new Error('No se pudo abrir la cola local'))
  try {
    await encolarRetiro(gestor, datos, { op_id })
    return { tipo: 'guardado' }
  } catch (causa) {
    return fallar(causa)
  }
}

function fallar(causa: unknown): Resultado {
  console.error('Error al registrar el retiro:', causa)
  return { tipo: 'fallido', motivo: palabrasDelError(causa, '') }
}
