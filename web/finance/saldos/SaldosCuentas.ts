import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'

export type Cuenta = 'banco' | 'efectivo'
export const CUENTAS: readonly Cuenta[] = ['banco', 'efectivo']
export const nombresDeCuenta: Readonly<Record<Cuenta, string>> = {
  banco: 'Cuenta bancaria',
  efectivo: 'Efectivo',
}

/** Amounts by where they came from or went. */
export type PorFuente = Readonly<Record<string, number>>

export interface SaldoDeCuenta {
  readonly saldo: number
  /** The last time that somebody counted; without it there is no balance. */
  readonly conteo: { readonly fecha: string; readonly monto: number } | null
  readonly entradas: PorFuente
  readonly salidas: PorFuente
}

export type TipoMovimiento = 'deposito' | 'retiro' | 'propinas' | 'socio' | 'aportacion' | 'otro' | 'conteo'

export interface MovimientoDeSaldo {
  readonly id: string
  readonly tipo: TipoMovimiento
  readonly fecha: string
  readonly concepto: string | null
  readonly cuenta: Cuenta
  /** What left the account is below zero. */
  readonly monto: number
  /** Shared by the two sides of a transfer between the accounts. */
  readonly grupo: string | null
  /** The cash was withdrawn at a till before, whose count lacks it already. */
  readonly de_caja: boolean
}

export interface SaldosCuentas extends Readonly<Record<Cuenta, SaldoDeCuenta>> {
  /** Tips that guests paid by card, and what the staff got of them. */
  readonly propinas?: { readonly cobradas: number; readonly pagadas: number; readonly desde: string }
  readonly movimientos: readonly MovimientoDeSaldo[]
}

/** What a branch has. The backend tells at `privado.saldo_del_banco` what counts since when. */
export async function leerSaldosCuentas(sucursal: string): Promise<SaldosCuentas> {
  const { data } = await clienteBackend.rpc('saldos_cuentas', { p_branch: sucursal }).throwOnError()
  return conForma<SaldosCuentas>(data)
}
