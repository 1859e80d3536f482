import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import type { IdPaso } from '@/platform/onboarding/pasosOnboarding.ts'

/** Records a step as done, and on request the first steps as over. A failure is thrown. */
export async function guardarPasoOnboarding(paso: IdPaso, completar = false): Promise<void> {
  const { error } = await rpcSeguro('onboarding_guardar', {
    p_paso: paso,
    p_hecho: true,
    p_completar: completar,
  })
  if (error) throw error
}
