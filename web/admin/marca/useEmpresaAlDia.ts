import { useEffect } from 'react'
import { useTenant } from '@/core/empresa/useTenant.ts'

/**
 * The restaurant, read anew when a form for it opens. A page stands open for days, and its forms save the whole record:
 * what somebody else has stored since would be undone.
 */
export function useEmpresaAlDia() {
  const { company, refresh } = useTenant()
  useEffect(() => void refresh(), [refresh])
  return { company, refresh }
}
