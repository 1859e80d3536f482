import { claveOnboardingOmitido } from '@/core/empresa/claveOnboardingOmitido.ts'

/** Keeps the dashboard from leading to the first steps, as long as this tab is open. */
export function posponerPrimerosPasos(companyId: string): void {
  try {
    sessionStorage.setItem(claveOnboardingOmitido(companyId), '1')
  } catch {
    // Without storage they come again with the next visit to the dashboard.
  }
}
