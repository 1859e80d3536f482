import { useState } from 'react'
import { useLectura } from '@/core/backend/useLectura.ts'
import { limitesDelRango } from '@/core/fechas/limitesDelRango.ts'
import { mismosDias } from '@/core/fechas/mismosDias.ts'
import type { RangoFechas } from '@/core/fechas/RangoFechas.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { conLasCerradas } from '@/finance/ventas/conLasCerradas.ts'
import { leerVentasPeriodo } from '@/finance/ventas/VentasPeriodo.ts'
import { useRango } from '@/reports/cifras/useRango.ts'
import type { FiltroMetodo, FiltroOrigen } from '@/reports/ventas/filtrosDeCuentas.ts'
import { leerCuentas } from '@/reports/ventas/leerCuentas.ts'
import { leerVentasEliminadas } from '@/reports/ventas/leerVentasEliminadas.ts'

/**
 * The sales of a period and what somebody has chosen to see of them. The screen holds them, so that they are there again
 * when another tab was open. The totals come added up from the backend, long before the last account is there.
 */
export function useVentasReporte() {
  const { branches, currentBranch } = useBranch()
  const { rango, ultimo, elegir } = useRango()
  const [conTodas, setConTodas] = useState(false)
  const [metodo, setMetodo] = useState<FiltroMetodo>('todos')
  const [origen, setOrigen] = useState<FiltroOrigen>('todos')
  const [desplegadas, setDesplegadas] = useState<ReadonlySet<string>>(new Set())

  const todas = conTodas && branches.length > 1
  const limites = limitesDelRango(ultimo)
  const dias = [limites?.primerDia, limites?.ultimoDia]
  const activa = currentBranch !== null && limites !== null
  const sucursales = async () =>
    todas ? await conLasCerradas(branches) : currentBranch ? [currentBranch] : []

  const totales = useLectura({
    clave: ['reporte-totales', todas || currentBranch?.id, ...dias],
    leer: async () => {
      const ids = (await sucursales()).map(({ id }) => id)
      return leerVentasPeriodo(ids, limites?.primerDia ?? '', limites?.ultimoDia ?? '')
    },
    activa,
  })
  const cuentas = useLectura({
    clave: ['reporte-cuentas', todas || currentBranch?.id, ...dias],
    leer: async () => leerCuentas(await sucursales(), ultimo),
    alFallar: 'No se pudieron cargar las ventas. El reporte puede estar incompleto.',
    activa,
  })
  const eliminadas = useLectura({
    clave: ['reporte-eliminadas', todas || currentBranch?.id, ...dias],
    leer: async () => {
      const ids = (await sucursales()).map(({ id }) => id)
      return leerVentasEliminadas(ids, limites?.desde ?? '', limites?.hasta ?? '')
    },
    activa,
  })

  const recargar = () => void Promise.all([totales.cargar(), cuentas.cargar()])

  /** The same days once more are read anew: whoever presses "Hoy" again wants to know how it goes by now. */
  function elegirRango(nuevo: RangoFechas): void {
    elegir(nuevo)
    if (!mismosDias(nuevo, ultimo)) return
    recargar()
    void eliminadas.cargar()
  }

  function desplegar(key: string): void {
    const nuevas = new Set(desplegadas)
    if (!nuevas.delete(key)) nuevas.add(key)
    setDesplegadas(nuevas)
  }

  return {
    rango,
    setRango: elegirRango,
    dias: limites,
    todas,
    setConTodas,
    metodo,
    setMetodo,
    origen,
    setOrigen,
    desplegadas,
    desplegar,
    totales: totales.datos,
    cuentas: cuentas.datos,
    eliminadas: eliminadas.datos ?? [],
    falla: totales.falla || cuentas.falla,
    recargar,
  }
}

export type VentasReporte = ReturnType<typeof useVentasReporte>
