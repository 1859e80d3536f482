import { useEffect, useEffectEvent, useState } from 'react'
import { useAlDia } from '@/core/conexion/useAlDia.ts'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import { guardarDatosSucursal } from '@/core/local/datosSucursal.ts'
import { cargarMesas } from '@/core/local/mesasGuardadas.ts'

/**
 * Brings to the device what a ticket needs once the network is gone: the delivery fee, and the tables, also where nobody
 * has looked at them yet.
 */
export function useDatosSinInternet(branchId: string | null): void {
  const { enLinea } = useConexion()
  const [faltan, setFaltan] = useState(false)

  async function traer(): Promise<void> {
    if (!enLinea || !branchId) return
    const [conEnvio, { mesas }] = await Promise.all([
      guardarDatosSucursal(branchId),
      cargarMesas(branchId, { enLinea }),
    ])
    setFaltan(!conEnvio || mesas === null)
  }
  const alEmpezar = useEffectEvent(traer)
  // biome-ignore lint/correctness/useExhaustiveDependencies: what the device holds may be of yesterday
  useEffect(() => void alEmpezar(), [branchId, enLinea])
  useAlDia(traer, { oculta: true })
  useReintento(enLinea && faltan, traer)
}
