/*
 * Fills the menu step with a placeholder whose button skips to the next step.
 */
import type { PantallaDePaso } from '@/platform/onboarding/PantallaDePaso.ts'
import { PasoPorVenir } from '@/platform/onboarding/PasoPorVenir.tsx'

export function PasoMenu({ onSaltar }: PantallaDePaso) {
  return <PasoPorVenir titulo="Tu menú inicial" onSaltar={onSaltar} />
}
