import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { leerConexion } from '@/core/conexion/conexion.ts'
import { cargarMesas, leerMesasGuardadas } from '@/core/local/mesasGuardadas.ts'

type Mesa = Fila<'restaurant_tables'>

const NINGUNA: readonly Mesa[] = []

export const claveDeMesas = (branchId: string | null) => ['mesas', branchId]

/**
 * A branch's tables by number; without a branch, all that the person may see. On a slow line they stand there at once as
 * the device remembers them.
 */
export function useMesas(branchId: string | null, activa = true) {
  const consultas = useQueryClient()
  const { datos } = useLectura({
    clave: claveDeMesas(branchId),
    leer: () => (branchId ? leerDeSucursal(branchId) : leerTodas()),
    activa,
    recordada: true,
  })
  useEffect(() => {
    if (!branchId) return
    void leerMesasGuardadas(branchId).then((copia) => {
      consultas.setQueryData<readonly Mesa[]>(claveDeMesas(branchId), (actuales) => actuales ?? copia)
    })
  }, [consultas, branchId])
  return { mesas: datos ?? NINGUNA, isPending: datos === undefined }
}

async function leerDeSucursal(branchId: string): Promise<readonly Mesa[]> {
  const conexion = leerConexion()
  const { mesas } = await cargarMesas(branchId, conexion)
  if (!mesas && conexion.enLinea) throw new Error('No se pudieron leer las mesas')
  return mesas ?? NINGUNA
}

async function leerTodas(): Promise<readonly Mesa[]> {
  const { data } = await clienteBackend
    .from('restaurant_tables')
    .select('*')
    .order('table_number')
    .throwOnError()
  return data
}
