import { keepPreviousData, useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { masDias } from '@/core/fechas/masDias.ts'
import { conLasCerradas } from '@/finance/ventas/conLasCerradas.ts'
import { leerVentasPeriodo } from '@/finance/ventas/VentasPeriodo.ts'
import { leerClientela } from '@/reports/inteligencia/Clientela.ts'
import type { LecturasDeInteligencia } from '@/reports/inteligencia/calcularIndicadores.ts'
import { periodosDeInteligencia } from '@/reports/inteligencia/periodosDeInteligencia.ts'

const CINCO_MINUTOS_MS = 5 * 60 * 1000

/** What a branch, or with null all of them, did in the last days, today included, and in as many before. */
export function useInteligencia(sucursal: string | null, dias: number, activa: boolean) {
  const consultas = useQueryClient()
  const hoy = fechaHoyEnZona()
  const lectura = useQuery({
    ...consultaDe(sucursal, hoy, dias),
    enabled: activa,
    placeholderData: keepPreviousData,
  })
  const llego = lectura.isSuccess && !lectura.isPlaceholderData
  // The other periods come behind the first, so that choosing one shows it at once.
  useEffect(() => {
    if (!llego) return
    for (const periodo of periodosDeInteligencia) {
      void consultas.prefetchQuery(consultaDe(sucursal, hoy, periodo.dias))
    }
  }, [llego, consultas, sucursal, hoy])
  return lectura
}

const consultaDe = (sucursal: string | null, hoy: string, dias: number) =>
  ({
    queryKey: ['inteligencia', sucursal, hoy, dias],
    queryFn: () => leerInteligencia(sucursal, hoy, dias),
    staleTime: CINCO_MINUTOS_MS,
  }) as const

async function leerInteligencia(
  sucursal: string | null,
  hoy: string,
  dias: number,
): Promise<LecturasDeInteligencia> {
  const sucursales = sucursal ? [sucursal] : (await conLasCerradas([])).map(({ id }) => id)
  const desde = masDias(hoy, 1 - dias)
  const [ventas, antes, clientela] = await Promise.all([
    leerVentasPeriodo(sucursales, desde, hoy),
    leerVentasPeriodo(sucursales, masDias(desde, -dias), masDias(desde, -1)),
    leerClientela(sucursales, desde, hoy),
  ])
  return { ventas, antes, clientela }
}
