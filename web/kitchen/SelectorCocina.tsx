import { useEffect, useState } from 'react'
import { useSearchParams } from 'react-router'
import { CuentaSinAcceso } from '@/core/sesion/CuentaSinAcceso.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { VolverALaAbierta } from '@/core/sucursal/VolverALaAbierta.tsx'
import { PanelCocina } from '@/kitchen/panel/PanelCocina.tsx'
import { PantallaCocina } from '@/kitchen/pantalla/PantallaCocina.tsx'
import { PaginaCargando } from '@/ui/Cargando.tsx'

/** How long a person's role may take to load; a tablet never has one. */
const ESPERA_ROL_MS = 2_000

/** Administrators see how the day goes, unless they ask for the screen; everybody else sees the screen. */
export function SelectorCocina() {
  const { role } = useAuth()
  const { currentBranch, currentBranchId, loading } = useBranch()
  const pidePantalla = Boolean(useSearchParams()[0].get('pantalla'))
  const [espera, setEspera] = useState(true)
  useEffect(() => {
    const reloj = setTimeout(() => setEspera(false), ESPERA_ROL_MS)
    return () => clearTimeout(reloj)
  }, [])
  if (currentBranch?.is_active === false) return <VolverALaAbierta />
  // A tablet has no role, and its branch from its code.
  if (role === 'cocinero' && !currentBranchId && !loading) return <CuentaSinAcceso falta="una sucursal" />
  if (pidePantalla) return <PantallaCocina />
  if (!role && espera) return <PaginaCargando />
  return role === 'admin' || role === 'co_admin' ? <PanelCocina /> : <PantallaCocina />
}
