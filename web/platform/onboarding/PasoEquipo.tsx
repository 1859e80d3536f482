/*
 * Fills the team step with a placeholder whose one button moves on through onSaltar, which records
 * nothing.
 */
import type { EstadoOnboarding } from '@/platform/onboarding/EstadoOnboarding.ts'
import type { PantallaDePaso } from '@/platform/onboarding/PantallaDePaso.ts'
import { PasoPorVenir } from '@/platform/onboarding/PasoPorVenir.tsx'

export function PasoEquipo({ onSaltar }: PantallaDePaso & { readonly estado: EstadoOnboarding }) {
  return <PasoPorVenir titulo="Invita a tu equipo" onSaltar={onSaltar} />
}
