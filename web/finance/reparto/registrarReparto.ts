import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { REPETIDA } from '@/core/backend/codigosDeRechazo.ts'
import type { Json } from '@/core/backend/esquema.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import type { ConfiguracionReparto, Reparto } from '@/finance/reparto/calcularReparto.ts'

export interface RepartoPorRegistrar extends Reparto {
  readonly saldo_disponible: number | null
  readonly config: ConfiguracionReparto
  readonly pendientes: readonly string[]
}

/** Keeps a month's distribution as it was shown. Gives the error, if there is one. */
export async function registrarReparto(
  branch_id: string,
  mes: string,
  datos: RepartoPorRegistrar,
): Promise<Error | null> {
  const { error } = await clienteBackend
    .from('repartos_mes')
    .insert({ branch_id, mes, datos: datos as unknown as Json })
    .abortSignal(limiteDeEspera())
  if (!error) return null
  // Either the answer of an earlier try got lost, or a colleague was faster, perhaps with other figures.
  const { data } = await clienteBackend
    .from('repartos_mes')
    .select('datos')
    .match({ branch_id, mes })
    .abortSignal(limiteDeEspera())
    .maybeSingle()
  const guardado = data?.datos as unknown as RepartoPorRegistrar | undefined
  if (guardado?.repartible === datos.repartible && guardado.ganancia === datos.ganancia) return null
  return error.code === REPETIDA ? new Error('Ese mes ya tiene un reparto registrado.') : error
}
