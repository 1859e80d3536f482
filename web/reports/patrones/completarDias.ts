import type { Clima } from '@/reports/clima/leerClima.ts'
import type { VentaDeUnDia } from '@/reports/inteligencia/calcularIndicadores.ts'
import { clasificarDia } from '@/reports/patrones/clasificarDia.ts'
import type { DiaDeVenta } from '../../../supabase/functions/_comun/patronesVenta.ts'

/** Days with all that may explain them. */
export function completarDias(
  dias: readonly VentaDeUnDia[],
  clima: ReadonlyMap<string, Clima>,
): DiaDeVenta[] {
  return dias.map((dia) => {
    const tiempo = clima.get(dia.d)
    return {
      ...dia,
      ...clasificarDia(dia.d),
      ...(tiempo && { rain: tiempo.lluvia ?? 0, tmax: tiempo.maxima }),
    }
  })
}
