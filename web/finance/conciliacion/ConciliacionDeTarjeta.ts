/*
 * Reads the card's charges with the expenses beside them, derives the state and net cost of a
 * charge, and writes a person's decision back. The state is not stored as such: estadoCargo works
 * it out from ignorado and expense_id, and both the totals and the list rely on it. Reading throws
 * on failure, whereas the two writing functions return the error or null for the caller to handle.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { REPETIDA } from '@/core/backend/codigosDeRechazo.ts'
import { conForma } from '@/core/backend/conForma.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'
import { sumarMontos } from '@/finance/conciliacion/ConciliacionDeTerminal.ts'

export interface Cargo {
  readonly id: string
  readonly fecha: string
  readonly comercio: string | null
  readonly monto: number
  /**
   * Null counts as nothing refunded in montoNeto: 500 with null stays 500, and with 120 it becomes
   * 380.
   */
  readonly reembolsado: number | null
  readonly ignorado: boolean
  readonly expense_id: string | null
  readonly nota: string | null
  readonly gasto: string | null
  readonly gasto_monto: number | null
  readonly sugerido_id: string | null
  readonly sugerido: string | null
  readonly sugerido_monto: number | null
  /** The id of the expense that is made from this charge. */
  readonly gasto_por_crear: string
}

export interface ConciliacionDeTarjeta {
  readonly ultima_sync: string | null
  readonly cargos: readonly Cargo[]
  readonly gastos_sin_cargo: readonly {
    readonly id: string
    readonly nombre: string
    readonly fecha: string
    readonly proveedor: string | null
    readonly monto: number
  }[]
}

export async function leerConciliacionTarjeta(
  p_desde: string,
  p_hasta: string,
): Promise<ConciliacionDeTarjeta> {
  const { data } = await clienteBackend
    .rpc('conciliacion_tarjeta', { p_desde, p_hasta })
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return conForma<ConciliacionDeTarjeta>(data)
}

export type EstadoDeCargo = 'ignorado' | 'cuadra' | 'sin_gasto'

export function estadoCargo({ ignorado, expense_id }: Pick<Cargo, 'ignorado' | 'expense_id'>): EstadoDeCargo {
  // Being ignored wins over a link, so a charge with ignorado true and an expense_id is still
  // ignorado and stays out of the cuadra count.
  if (ignorado) return 'ignorado'
  return expense_id ? 'cuadra' : 'sin_gasto'
}

/** What a charge cost in the end. */
export const montoNeto = ({ monto, reembolsado }: Pick<Cargo, 'monto' | 'reembolsado'>): number =>
  redondearCentavos(monto - Number(reembolsado ?? 0))

export function totalesDeTarjeta({ cargos, gastos_sin_cargo }: ConciliacionDeTarjeta) {
  const de = (estado: EstadoDeCargo) => cargos.filter((cargo) => estadoCargo(cargo) === estado)
  // What is not ignored is either cuadra or sin_gasto, so the count cargos equals cuadran plus
  // sinGasto: of 10 charges with 2 ignored, 8 are counted, say 5 and 3.
  const contados = cargos.filter(({ ignorado }) => !ignorado)
  const [cuadran, sinGasto] = [de('cuadra'), de('sin_gasto')]
  return {
    cargado: sumarMontos(contados, montoNeto),
    cargos: contados.length,
    cuadra: sumarMontos(cuadran, ({ monto }) => monto),
    cuadran: cuadran.length,
    porRegistrar: sumarMontos(sinGasto, montoNeto),
    sinGasto: sinGasto.length,
    sinCargo: sumarMontos(gastos_sin_cargo, ({ monto }) => monto),
  }
}

interface Decision {
  readonly expense_id?: string | null
  readonly ignorado?: boolean
}

/** Says what a charge is. What the decision does not name stays as it is. */
export async function marcarCargo(cargo: Cargo, decision: Decision): Promise<Error | null> {
  // The later spread wins, so a key in the decision replaces the charge's value even when it is
  // null, which is how a link is removed. Keys left out are sent again as they were read: {
  // ignorado: true } still sends the charge's own expense_id and nota.
  const { id, expense_id, ignorado, nota } = { ...cargo, ...decision }
  const { error } = await clienteBackend
    // The generated types do not know that arguments may be null.
    .rpc('mp_marcar_cargo', {
      p_id: id,
      p_expense: expense_id as string,
      p_ignorado: ignorado,
      p_nota: nota as string,
    })
    .abortSignal(limiteDeEspera())
  return error
}

/**
 * Makes an expense from a charge, and gives it to the charge. Its id belongs to the charge, so that it is the same one,
 * whoever makes it again.
 */
export async function registrarGastoDeCargo(cargo: Cargo, branch_id: string): Promise<Error | null> {
  const { data, error } = await clienteBackend
    .from('expenses')
    .insert({
      id: cargo.gasto_por_crear,
      branch_id,
      name: cargo.comercio || 'Compra con tarjeta Mercado Pago',
      amount: montoNeto(cargo),
      expense_date: fechaEnZona(cargo.fecha),
      payment_method: 'tarjeta',
      source: 'mercado_pago',
      needs_review: true,
      notes: 'Creado desde un cargo de la tarjeta Mercado Pago. Falta categoría y ticket.',
    })
    .select('id')
    .abortSignal(limiteDeEspera())
    .single()
  // A repeated id means an earlier attempt already made the expense, perhaps without reaching the
  // link. Going on instead of returning lets a second try finish the job.
  if (error && error.code !== REPETIDA) return error
  // After a repeated insert data is null, so the id falls back to gasto_por_crear, the one the
  // insert used.
  return marcarCargo(cargo, { expense_id: data?.id ?? cargo.gasto_por_crear, ignorado: false })
}
