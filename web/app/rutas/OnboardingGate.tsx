import { type ReactNode, useState } from 'react'
import { Navigate } from 'react-router'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { usePregunta } from '@/core/backend/usePregunta.ts'
import { claveOnboardingOmitido } from '@/core/empresa/claveOnboardingOmitido.ts'
import { recordadoEnPestana } from '@/core/local/memoriaDePestana.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { PaginaCargando } from '@/ui/Cargando.tsx'

/** Takes the administrator of a new restaurant to its first steps, unless they were put off in this tab. */
export function OnboardingGate({ children }: { readonly children: ReactNode }) {
  const { role, companyId, sinConexion } = useAuth()
  // Whoever can open the screen without network has worked here before.
  const [yaTrabaja] = useState(sinConexion)
  const leToca = role === 'admin' && companyId !== null && !yaTrabaja && !omitido(companyId)
  const pendiente = usePregunta(['onboarding_estado', companyId], leToca, faltanPrimerosPasos)
  if (!leToca || pendiente === false) return children
  return pendiente ? <Navigate to="/pos/bienvenida" replace /> : <PaginaCargando />
}

async function faltanPrimerosPasos(limite: AbortSignal): Promise<boolean> {
  const { data } = await clienteBackend.rpc('onboarding_estado').abortSignal(limite)
  const { es_admin, completado, estado } = Object(data) as Record<string, unknown>
  return es_admin === true && completado === false && estado === 'active'
}

const omitido = (companyId: string): boolean => recordadoEnPestana(claveOnboardingOmitido(companyId)) === '1'
