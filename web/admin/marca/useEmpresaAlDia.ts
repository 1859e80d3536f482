import { useEffect } from 'react'
import { useTenant } from '@/core/empresa/useTenant.ts'

/** The restaurant, read anew when a form for it opens: the page may stand open for days. */
export function useEmpresaAlDia() {
  const { company, refresh } = useTenant()
  useEffect(() => void refresh(), [refresh])
  return { company, refresh }
}
