/*
 * Turns the unknown list in a request into typed days of sale, or refuses it whole. Each day is
 * rebuilt field by field, so one bad date or number rejects the request, while odd optional values
 * are merely dropped or replaced.
 */
import type { DiaDeVenta } from '../_comun/patronesVenta.ts'
import { Rechazo } from '../_comun/servir.ts'

/**
 * Bounds the work and the length of the text built from the days.
 */
const MAXIMO = 60

/** The days as the client sends them; nothing else that comes along goes any further. */
export function leerDias(recibidos: unknown): DiaDeVenta[] {
  if (!Array.isArray(recibidos) || recibidos.length > MAXIMO) throw new Rechazo('No se entienden los días')
  return recibidos.map((recibido) => {
    const dia = Object(recibido) as Readonly<Record<keyof DiaDeVenta, unknown>>
    const [d, v, n] = [String(dia.d), Number(dia.v), Number(dia.n)]
    // A missing v or n becomes NaN and is refused, as is a date that cannot be parsed or is not
    // ten characters long, such as one with a time after it.
    if (!Number.isFinite(Date.parse(d)) || d.length !== 10 || !Number.isFinite(v) || !Number.isFinite(n)) {
      throw new Rechazo('No se entienden los días')
    }
    // Flags count only when literally true. Rain and temperature are left out when not numbers, so
    // that unknown weather stays distinct from 0 mm.
    return {
      d,
      v,
      n,
      promo: dia.promo === true,
      pay: dia.pay === true,
      flaca: dia.flaca === true,
      wknd: dia.wknd === true,
      hol: typeof dia.hol === 'string' ? dia.hol.slice(0, 60) : null,
      ...(typeof dia.rain === 'number' && { rain: dia.rain }),
      ...(typeof dia.tmax === 'number' && { tmax: dia.tmax }),
    }
  })
}
