import { agrupar } from '@/core/colecciones/agrupar.ts'

export interface Turno {
  readonly id: string
  readonly user_id: string
  readonly clock_in: string
  /** Null while the shift goes on. */
  readonly clock_out: string | null
  /** Who wrote the hours by hand. */
  readonly corregido_por: string | null
}

/** Whole minutes that are over; a shift that goes on counts up to now. */
export function minutosTrabajados({ clock_in, clock_out }: Turno, ahora: number): number {
  const fin = clock_out ? Date.parse(clock_out) : ahora
  return Math.max(0, Math.floor((fin - Date.parse(clock_in)) / 60_000))
}

const TURNO_MAS_LARGO_MIN = 16 * 60

/** Nobody works that long: the exit was forgotten, and the hours until the next day would be paid. */
export const faltaSalida = (minutos: number): boolean => minutos > TURNO_MAS_LARGO_MIN

/** Whoever did serve all night has his hours saved once as they are. */
export const estaPorRevisar = (turno: Turno, ahora: number): boolean =>
  !(turno.corregido_por && turno.clock_out) && faltaSalida(minutosTrabajados(turno, ahora))

/** "7h 05m" */
export function textoHoras(minutos: number): string {
  return `${Math.floor(minutos / 60)}h ${String(minutos % 60).padStart(2, '0')}m`
}

/** The time that each person has worked, the most first. */
export function sumarTurnos(turnos: readonly Turno[], ahora: number) {
  return [...agrupar(turnos, ({ user_id }) => user_id)]
    .map(([user_id, suyos]) => ({
      user_id,
      count: suyos.length,
      minutes: suyos.reduce((suma, turno) => suma + minutosTrabajados(turno, ahora), 0),
      porRevisar: suyos.some((turno) => estaPorRevisar(turno, ahora)),
    }))
    .sort((uno, otro) => otro.minutes - uno.minutes)
}
