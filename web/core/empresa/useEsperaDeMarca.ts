import { useTenant } from '@/core/empresa/useTenant.ts'

/**
 * Keeps a page out of sight until it is known whose it is: shown at once, the platform's look would turn into the
 * restaurant's before one's eyes. A slow line is not waited for.
 */
export function useEsperaDeMarca(): string {
  const { company, loading } = useTenant()
  return !company && loading ? 'animate-ceder opacity-0' : ''
}
