import type { IdPaso } from '@/platform/onboarding/pasosOnboarding.ts'

/** Session-storage key of what was typed into a step and not saved yet. */
export function claveBorradorOnboarding(companyId: string | null, paso: IdPaso): string {
  return `tavrix-${companyId ?? 'sin-empresa'}-onboarding-borrador-${paso}`
}
