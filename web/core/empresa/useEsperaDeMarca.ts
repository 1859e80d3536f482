import { useTenant } from '@/core/empresa/useTenant.ts'

/**
 * Keeps a page out of sight until it is known whose it is: shown at once, the platform's look would turn into the
 * restaurant's before one's eyes. A slow line is not waited for.
 */
export function useEsperaDeMarca(): string {
  const { company, loading } = useTenant()
  // What the server has drawn for a stranger has the right look, and stays in sight.
  const yaPintada =
    '[[data-sin]:not([data-conocido])_&]:animate-none [[data-sin]:not([data-conocido])_&]:opacity-100'
  return !company && loading ? `animate-ceder opacity-0 ${yaPintada}` : ''
}
