import { useLectura } from '@/core/backend/useLectura.ts'
import { limitesDelRango } from '@/core/fechas/limitesDelRango.ts'
import { mismosDias } from '@/core/fechas/mismosDias.ts'
import type { RangoFechas } from '@/core/fechas/RangoFechas.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { useRango } from '@/reports/cifras/useRango.ts'

type Limites = NonNullable<ReturnType<typeof limitesDelRango>>

interface LecturaDeReporte<Datos> {
  readonly clave: string
  readonly leer: (branchId: string, limites: Limites) => Promise<Datos>
  readonly alFallar?: string
}

/**
 * What a tab shows of the current branch in the days that it has chosen itself. An answer for days that were left
 * meanwhile reaches nobody.
 */
export function useDeLaSucursal<Datos>({ clave, leer, alFallar }: LecturaDeReporte<Datos>) {
  const { currentBranchId } = useBranch()
  const { rango, ultimo, elegir } = useRango()
  const limites = limitesDelRango(ultimo)
  const lectura = useLectura({
    clave: [clave, currentBranchId, limites?.primerDia, limites?.ultimoDia],
    leer: async () => {
      if (!currentBranchId || !limites) throw new Error('No day or branch is chosen')
      return leer(currentBranchId, limites)
    },
    alFallar,
    activa: currentBranchId !== null && limites !== null,
  })
  /** The same days once more are read anew: whoever presses "Hoy" again wants to know how it goes by now. */
  function setRango(nuevo: RangoFechas): void {
    elegir(nuevo)
    if (mismosDias(nuevo, ultimo)) void lectura.cargar()
  }

  return { ...lectura, rango, setRango, limites }
}
