/** Session-storage key whose "1" says that the administrator put off the first steps of this restaurant. */
export function claveOnboardingOmitido(companyId: string): string {
  return `tavrix-${companyId}-onboarding-omitido`
}
