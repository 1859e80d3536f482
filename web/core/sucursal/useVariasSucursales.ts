import { useEffect } from 'react'
import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'

const CLAVE = 'varias-sucursales'

/**
 * Whether there are several branches to choose from. Until it is known, as it was the last time: what comes late takes a line
 * of its own, and pushes the rest down. Null on a device that has never known it.
 */
export function useVariasSucursales(): boolean | null {
  const { branches, loading } = useBranch()
  const seSabe = loading ? null : branches.length > 1
  useEffect(() => {
    if (seSabe !== null) recordar(CLAVE, seSabe ? 'si' : 'no')
  }, [seSabe])
  const antes = recordado(CLAVE)
  return seSabe ?? (antes === null ? null : antes === 'si')
}
