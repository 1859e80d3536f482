import { claveOnboardingOmitido } from '@/core/empresa/claveOnboardingOmitido.ts'
import { recordarEnPestana } from '@/core/local/memoriaDePestana.ts'

/** Keeps the dashboard from leading to the first steps, as long as this tab is open. */
export const posponerPrimerosPasos = (companyId: string): void =>
  recordarEnPestana(claveOnboardingOmitido(companyId), '1')
