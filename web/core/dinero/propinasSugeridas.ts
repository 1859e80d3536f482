import { redondearParte } from '@/core/dinero/redondearParte.ts'
import { paisEmpresa } from '@/core/empresa/empresaActual.ts'

export interface PropinaSugerida {
  readonly porcentaje: number
  readonly monto: number
}

/** What is suggested for a bill: the same to the cent on the till, on the guests' phone and on paper. */
export function propinasSugeridas(
  monto: number,
  porcentajes: readonly number[] = paisEmpresa().propinas,
): PropinaSugerida[] {
  const base = Math.max(monto, 0)
  return porcentajes.map((porcentaje) => ({
    porcentaje,
    monto: redondearParte((base * porcentaje) / 100),
  }))
}
