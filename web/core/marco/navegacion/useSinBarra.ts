import { useMedios } from '@/ui/useMovil.ts'

/** Whether the window needs all its width for the screen, so that the navigation waits behind a button. */
export function useSinBarra(): boolean {
  return useMedios('(width < 64rem)')
}
