import { keepPreviousData, useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { masDias } from '@/core/fechas/masDias.ts'
import { leerVentasPeriodo } from '@/finance/ventas/VentasPeriodo.ts'
import { leerClientela } from '@/reports/inteligencia/Clientela.ts'
import type { LecturasDeInteligencia } from '@/reports/inteligencia/calcularIndicadores.ts'
import { periodosDeInteligencia } from '@/reports/inteligencia/periodosDeInteligencia.ts'

const CINCO_MINUTOS_MS = 5 * 60 * 1000

/** What these branches did in the last days, today included, and in as many before. */
export function useInteligencia(sucursales: readonly string[], dias: number) {
  const consultas = useQueryClient()
  const hoy = fechaHoyEnZona()
  const alcance = sucursales.join()
  const lectura = useQuery({
    ...consultaDe(alcance, hoy, dias),
    enabled: alcance !== '',
    placeholderData: keepPreviousData,
  })
  const llego = lectura.isSuccess && !lectura.isPlaceholderData
  // The other periods come behind the first, so that choosing one shows it at once.
  useEffect(() => {
    if (!llego) return
    for (const periodo of periodosDeInteligencia) {
      void consultas.prefetchQuery(consultaDe(alcance, hoy, periodo.dias))
    }
  }, [llego, consultas, alcance, hoy])
  return lectura
}

const consultaDe = (alcance: string, hoy: string, dias: number) =>
  ({
    queryKey: ['inteligencia', alcance, hoy, dias],
    queryFn: () => leerInteligencia(alcance.split(','), hoy, dias),
    staleTime: CINCO_MINUTOS_MS,
  }) as const

async function leerInteligencia(
  sucursales: readonly string[],
  hoy: string,
  dias: number,
): Promise<LecturasDeInteligencia> {
  const desde = masDias(hoy, 1 - dias)
  const [ventas, antes, clientela] = await Promise.all([
    leerVentasPeriodo(sucursales, desde, hoy),
    leerVentasPeriodo(sucursales, masDias(desde, -dias), masDias(desde, -1)),
    leerClientela(sucursales, desde, hoy),
  ])
  return { ventas, antes, clientela }
}
