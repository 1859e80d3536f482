import { requierePinCancelacion } from '@/pos/cancelacion/cancelarPedidos.ts'
import type { EstadoMesa } from '@/service/mesas/estadoDeMesa.ts'

export type AccionDeMesa = 'editar' | 'mostrarCuenta' | 'cancelar' | 'transferir'

interface Situacion {
  readonly rol: string | null
  readonly estado: EstadoMesa
  readonly enLinea: boolean
  /** The queue still holds something about one of its orders. */
  readonly porSincronizar: boolean
}

const TRANSFIEREN = ['admin', 'mesero', 'cajero']

/** What a person may do with a table besides ordering. Whatever would need a PIN is left to the till. */
export function accionesDeMesa({
  rol,
  estado,
  enLinea,
  porSincronizar,
}: Situacion): ReadonlySet<AccionDeMesa> {
  const acciones = new Set<AccionDeMesa>()
  if (estado === 'libre') {
    if (rol === 'admin' && enLinea) acciones.add('editar')
    return acciones
  }
  acciones.add('mostrarCuenta')
  if (!enLinea) return acciones
  if (!requierePinCancelacion(rol, true) && !porSincronizar) acciones.add('cancelar')
  if (rol !== null && TRANSFIEREN.includes(rol)) acciones.add('transferir')
  return acciones
}
